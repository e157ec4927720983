import { jobDeletedNotice } from '#core/sync/receiving/deletedJobs';
import { database, type TableName } from '#database/database';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import type { RowValues } from './field';

/**
 * Returns the values of a deleted row without its keys and its state of synchronisation, so that it is stored and sent
 * as a new row. It stays in the same job, because only the part of the key is removed that identifies the row itself.
 */
function toNewRow(table: TableName, row: RowValues): RowValues {
  const { pk, clientIdColumn = '', status, date, time, token } = database.syncTables[table]!;
  const ownKeys = table === 'Remcost' ? ['rcid', 'riid'] : [pk.split(',')[0]!];
  const removedColumns = new Set(['tableID', ...ownKeys, status, date, time, token]);
  return {
    ...Object.fromEntries(Object.entries(row).filter(([column]) => !removedColumns.has(column))),
    ...(clientIdColumn && { [clientIdColumn]: crypto.randomUUID() }),
    ...(table === 'Diary' && { ddid: createTemporaryDiaryId() }),
  };
}

/**
 * Tells the user that the office has deleted the job whose form is open, with what they have entered. A deleted job
 * isn't restored: the user can tell the office about it.
 */
export const reportEditsOfDeletedJob = (jobNumber: string, enteredTexts: readonly string[]): void =>
  events.emit('notice', jobDeletedNotice(jobNumber, enteredTexts.filter(Boolean)));

/**
 * Stores a row again that somebody has deleted while its form was open, with what the user has entered. But if it is a
 * line of the inventory (`Remcost`) that was merged into another item in the meantime, the entered values are stored
 * there.
 */
export async function restoreDeletedRow(
  table: TableName,
  rowAtOpening: RowValues,
  enteredValues: RowValues,
): Promise<number[]> {
  // The ID of a merged line leads to the item into which it was merged.
  const [item] = table === 'Remcost' ? await remcost.getByTid(Number(rowAtOpening.tableID)) : [];
  if (item) return remcost.save({ ...mergeEnteredValues(item, enteredValues), tableID: item.tableID });
  return database.save(table, toNewRow(table, { ...rowAtOpening, ...enteredValues }));
}
