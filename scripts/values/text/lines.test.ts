import { expect, test } from 'vitest';
import { joinLines, replacedLines } from './lines';

test.each([
  ['each adds a line', 'A\nB', 'A\nB\nmine', 'A\nB\ntheirs', 'A\nB\ntheirs\nmine', ''],
  ['both begin', '', 'mine', 'theirs', 'theirs\nmine', ''],
  ['one corrects, the other adds', 'A\nB', 'A!\nB', 'A\nB\ntheirs', 'A!\nB\ntheirs', ''],
  ['one deletes a line, the other adds one', 'A\nB\nC', 'A\nC', 'A\nB\nC\ntheirs', 'A\nC\ntheirs', ''],
  ['both correct the same line', 'A\nB\nC', 'A\nmine\nC', 'A\ntheirs\nC', 'A\nmine\nC', 'theirs'],
  ['both add the same', 'A', 'A\nB', 'A\nB', 'A\nB', ''],
  ['blank lines part nothing', 'A\n\nB', 'A\n\nB\n\nmine', 'A\n\ntheirs\n\nB', 'A\n\ntheirs\n\nB\n\nmine', ''],
])('%s', (_, before, own, theirs, both, replaced) => {
  expect([joinLines(before, own, theirs), replacedLines(before, own, theirs)]).toEqual([both, replaced]);
});
