/*
 * Checks `mergeTextLines` with edits that two people made to the same base text. A row holds a
 * description, the base, the local text, the remote text and the expected result. Where both sides
 * add lines at the same place, the remote lines come first.
 */
import { expect, test } from 'vitest';
import { mergeTextLines } from './lines';

// In the last row the lines are compared as "A", "local" and "remote", without spaces and "\r" at
// their ends. The result takes the written form back from a map in which the local text is entered
// last, so "A " wins over "A\r", while "remote\r" keeps its ending.
test.each([
  ['both have added a line', 'A\nB', 'A\nB\nlocal', 'A\nB\nremote', 'A\nB\nremote\nlocal'],
  ['both have written into an empty text', '', 'local', 'remote', 'remote\nlocal'],
  ['one has corrected a line and the other has added one', 'A\nB', 'A!\nB', 'A\nB\nremote', 'A!\nB\nremote'],
  ['one has corrected the only line and the other has added one', 'A', 'A\nlocal', 'A!', 'A!\nlocal'],
  ['one has corrected the last line and the other has added one', 'A\nB', 'A\nB!', 'A\nB\nremote', 'A\nremote\nB!'],
  ['one has deleted a line and the other has added one', 'A\nB\nC', 'A\nC', 'A\nB\nC\nremote', 'A\nC\nremote'],
  [
    'both have corrected the same line, so that both versions stay',
    'A\nB\nC',
    'A\nlocal\nC',
    'A\nremote\nC',
    'A\nremote\nlocal\nC',
  ],
  ['both have added the same line', 'A', 'A\nB', 'A\nB', 'A\nB'],
  [
    'both have already merged the same lines in a different order',
    'A\nremote',
    'A\nremote\nlocal',
    'A\nlocal\nremote',
    'A\nlocal\nremote',
  ],
  [
    'there are empty lines between the others',
    'A\n\nB',
    'A\n\nB\n\nlocal',
    'A\n\nremote\n\nB',
    'A\n\nremote\n\nB\n\nlocal',
  ],
  ['the office stores line breaks in its own way', 'A ', 'A \nlocal', 'A\r\nremote\r', 'A \nremote\r\nlocal'],
])('the texts of two people are merged if %s', (_, base, local, remote, merged) => {
  // The order of the arguments matters: with local and remote swapped, the first row would end in
  // "local" and then "remote".
  expect(mergeTextLines(base, local, remote)).toBe(merged);
});
