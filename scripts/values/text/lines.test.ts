import { expect, test } from 'vitest';
import { mergeTextLines } from './lines';

test.each([
  ['each adds a line', 'A\nB', 'A\nB\nmine', 'A\nB\ntheirs', 'A\nB\ntheirs\nmine'],
  ['both begin', '', 'mine', 'theirs', 'theirs\nmine'],
  ['one corrects, the other adds', 'A\nB', 'A!\nB', 'A\nB\ntheirs', 'A!\nB\ntheirs'],
  ['one corrects the only line, the other adds one', 'A', 'A\nmine', 'A!', 'A!\nmine'],
  ['one corrects the last line, the other adds one', 'A\nB', 'A\nB!', 'A\nB\ntheirs', 'A\ntheirs\nB!'],
  ['one deletes a line, the other adds one', 'A\nB\nC', 'A\nC', 'A\nB\nC\ntheirs', 'A\nC\ntheirs'],
  ['both lines stay where both correct the same one', 'A\nB\nC', 'A\nmine\nC', 'A\ntheirs\nC', 'A\ntheirs\nmine\nC'],
  ['both add the same', 'A', 'A\nB', 'A\nB', 'A\nB'],
  ['both have joined the same in another order', 'A\ntheirs', 'A\ntheirs\nmine', 'A\nmine\ntheirs', 'A\nmine\ntheirs'],
  ['blank lines part nothing', 'A\n\nB', 'A\n\nB\n\nmine', 'A\n\ntheirs\n\nB', 'A\n\ntheirs\n\nB\n\nmine'],
  ['the office ends lines in its own way', 'A ', 'A \nmine', 'A\r\ntheirs\r', 'A \ntheirs\r\nmine'],
])('%s', (_, before, own, theirs, both) => {
  expect(mergeTextLines(before, own, theirs)).toBe(both);
});
