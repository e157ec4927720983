import { expect, test } from 'vitest';
import { splitPhoneNumbers } from './phoneNumbers';

test.each([
  ['+44 (0)20 7946 0018', ['+44 (0)20 7946 0018']],
  ['Home 01632 960001\nWork 01632 960002 / 07700 900123', ['01632 960001', '01632 960002', '07700 900123']],
  ['Mrs Lee, flat 12', [undefined, undefined]],
])('the phone numbers in %j are %j', (text, numbers) => {
  expect(splitPhoneNumbers(text).map(({ number }) => number)).toEqual(numbers);
});
