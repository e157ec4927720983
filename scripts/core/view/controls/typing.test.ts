import { expect, test } from 'vitest';
import { submitText, trackTyping } from './typing';

test.each([
  ['date', '0026-12-29', '2026-12-29'],
  ['date', '0098-12-29', '1998-12-29'],
  ['date', '2027-01-02', '2027-01-02'],
  ['datetime-local', '0026-12-29T08:30', '2026-12-29T08:30'],
  ['text', '0026-12-29', '0026-12-29'],
])('in a field for a %s, %s is %s once it is left', async (type, value, expected) => {
  const taken: string[] = [];
  const field = Object.assign(new EventTarget(), { type, value });
  field.addEventListener('input', trackTyping);
  field.addEventListener('change', (event) => submitText(event, (text) => taken.push(text)));
  // Browsers tell of each digit of a date, and of a text when it is left.
  for (const event of ['input', 'change', 'blur']) field.dispatchEvent(new Event(event));
  expect([field.value, taken.at(-1)]).toEqual([expected, expected]);
});
