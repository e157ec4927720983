import { expect, test } from 'vitest';
import { mergeAddedNotes } from './notes';

test.each([
  ['each adds a line', 'A', 'A\nmine', 'A\ntheirs', 'A\ntheirs\nmine'],
  ['each goes on in the line', 'Scratched', 'Scratched, top', 'Scratched, left', 'Scratched, left, top'],
  ['a colleague goes on in the added line', 'A', 'A\nmine', 'A\nmine, left', 'A\nmine, left'],
  ['both have joined the same in another order', 'theirs', 'theirs\nmine', 'mine\ntheirs', 'mine\ntheirs'],
  ['a line only begins like another', 'A', 'A\nUnit 4\nGate 1', 'A\nGate 12', 'A\nGate 12\nUnit 4\nGate 1'],
  ['one of two added lines is there', 'A', 'A\nmine\nmore', 'A\nmine\ntheirs', 'A\nmine\ntheirs\nmore'],
  ['the office ends lines in its own way', '', 'A \nmine', 'A\r\ntheirs', 'A\ntheirs\nmine'],
])('%s', (_, before, own, theirs, both) => {
  expect(mergeAddedNotes(own, theirs, [before])).toBe(both);
});
