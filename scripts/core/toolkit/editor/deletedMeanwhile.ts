import { createDeletedJobNotice } from '#core/sync/receiving/deletedJobs';
import { database, type TableName } from '#database/database';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import type { RowValues } from './field';

/**
 * Creates a new row with the values of a deleted one, so that it is stored and sent to the server again. The new row
 * doesn't get the keys and the sync status of the deleted row. But it belongs to the same job.
 */
function toNewRow(table: TableName, deletedRow: RowValues): RowValues {
  const { pk: keyColumns, clientIdColumn = '', status, date, time, token } = database.syncTables[table]!;
  // The first key column identifies the row itself. The others, such as the number of the job, stay.
  const ownKeys = table === 'Remcost' ? ['rcid', 'riid'] : [keyColumns.split(',')[0]!];
  const removedColumns = new Set(['tableID', ...ownKeys, status, date, time, token]);
  const keptValues = Object.entries(deletedRow).filter(([column]) => !removedColumns.has(column));
  return {
    ...Object.fromEntries(keptValues),
    ...(clientIdColumn && { [clientIdColumn]: crypto.randomUUID() }),
    ...(table === 'Diary' && { ddid: createTemporaryDiaryId() }),
  };
}

/**
 * Tells the user that the office has deleted a job while its form was open, and shows the texts that they have entered.
 * The job isn't restored, but the user can call the office.
 */
export const reportEditsOfDeletedJob = (jobNumber: string, enteredTexts: readonly string[]): void =>
  events.emit('notice', createDeletedJobNotice(jobNumber, enteredTexts.filter(Boolean)));

/**
 * Saves a form whose row somebody has deleted while the form was open: stores the row again, with the values that the
 * user has entered. But if the row is an inventory item that was merged into another item in the meantime, stores the
 * entered values in the other item. Returns the IDs of the stored rows.
 */
export async function restoreDeletedRow(
  table: TableName,
  rowAtOpening: RowValues,
  enteredValues: RowValues,
): Promise<number[]> {
  // For the row ID of a merged item, `getByTid` returns the item into which it was merged.
  const [mergedItem] = table === 'Remcost' ? await remcost.getByTid(Number(rowAtOpening.tableID)) : [];
  if (mergedItem)
    return remcost.save({ ...mergeEnteredValues(mergedItem, enteredValues), tableID: mergedItem.tableID });
  return database.save(table, toNewRow(table, { ...rowAtOpening, ...enteredValues }));
}
