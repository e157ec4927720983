/*
 * Checks that `mergeAddedNotes` keeps what two people have added to a note, without repeating what
 * the remote note already has. Remote additions come before local ones.
 */
import { expect, test } from 'vitest';
import { mergeAddedNotes } from './notes';

// "Gate 1" is kept beside "Gate 12", because the "2" continues the word, whereas "local, left"
// counts as containing "local". In the last row the empty base is ignored, so the two notes are
// simply combined line by line.
test.each([
  ['both have added a line', 'A', 'A\nlocal', 'A\nremote', 'A\nremote\nlocal'],
  ['both have continued the same line', 'Scratched', 'Scratched, top', 'Scratched, left', 'Scratched, left, top'],
  ['a colleague has continued the added line', 'A', 'A\nlocal', 'A\nlocal, left', 'A\nlocal, left'],
  [
    'both have already merged the same lines in a different order',
    'remote',
    'remote\nlocal',
    'local\nremote',
    'local\nremote',
  ],
  [
    'a line only begins with the same characters as another one',
    'A',
    'A\nUnit 4\nGate 1',
    'A\nGate 12',
    'A\nGate 12\nUnit 4\nGate 1',
  ],
  [
    'the colleague already has one of two added lines',
    'A',
    'A\nlocal\nmore',
    'A\nlocal\nremote',
    'A\nlocal\nremote\nmore',
  ],
  ['the office stores line breaks in its own way', '', 'A \nlocal', 'A\r\nremote', 'A\nremote\nlocal'],
])('additions of two people to a note are merged if %s', (_, base, local, remote, merged) => {
  expect(mergeAddedNotes(local, remote, [base])).toBe(merged);
});
