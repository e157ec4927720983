/*
 * Checks that the changes logged for one row fold into a single record with the expected status
 * and columns.
 */
import { expect, it } from 'vitest';
import { type Change, parseChange } from '#database/writing/loggedChange';
import { foldChanges } from './records';

const log = (changes: string): Change[] =>
  changes.split(' ').map((change, place) => {
    // A bare `M` has no colon, so its data falls back to an empty string.
    const [status, data = ''] = change.split(':');
    const entry = { tableID: place + 1, stable: 'Custcon', sid: '5', sfk: 'R1', lastupdated: '' };
    return parseChange({ ...entry, sstatus: status!, sdata: data });
  });

it.each([
  ['A M:ccname M:ccfirst', 'added', []],
  ['M:ccname M:ccfirst,ccadd1', 'changed', ['ccname', 'ccfirst', 'ccadd1']],
  ['M:ccname M', 'changed', []],
  ['M M:ccname', 'changed', []],
  ['M:ccname D:{}', 'deleted', []],
  ['A D:{} A M:ccname', 'added', []],
])('%s goes as one %s', (changes, status, columns) => {
  // Newest first, so the expected column order depends on the logged IDs, not on position.
  const [record, ...others] = foldChanges(log(changes).toReversed());
  expect([record?.status, record?.columns, others]).toEqual([status, columns, []]);
});
