/*
 * Checks that the changes logged for one row are combined into a single one, with the status and
 * columns that are sent.
 */
import { expect, it } from 'vitest';
import { parseChange } from '#database/writing/loggedChange';
import { combineChangesByRow } from './rowsToSend';

/** A is an added, M a changed and D a deleted row. The changed columns or the keys follow. */
const createLog = (text: string) =>
  text.split(' ').map((entry, index) => {
    // `M:ccname` splits into status `M` and data `ccname`. A bare `M` gets empty data, which
    // stands for the whole row.
    const [sstatus = '', sdata = ''] = entry.split(':');
    const changedRow = { stable: 'Custcon', sid: '5', sfk: 'R1', lastupdated: '' };
    return parseChange({ ...changedRow, tableID: index + 1, sstatus, sdata });
  });

it.each([
  ['A M:ccname M:ccfirst', 'added', []],
  ['M:ccname M:ccfirst,ccadd1', 'changed', ['ccname', 'ccfirst', 'ccadd1']],
  ['M:ccname M', 'changed', []],
  ['M M:ccname', 'changed', []],
  ['M:ccname D:{}', 'deleted', []],
  ['A D:{} A M:ccname', 'added', []],
])('the changes "%s" of a row are sent as one that is %s', (log, status, columns) => {
  // The log is passed newest first, so `ccname` comes before `ccfirst` only if the changes are
  // sorted by ID.
  const [rowChange, ...others] = combineChangesByRow(createLog(log).toReversed());
  expect([rowChange?.status, rowChange?.columns, others]).toEqual([status, columns, []]);
});
