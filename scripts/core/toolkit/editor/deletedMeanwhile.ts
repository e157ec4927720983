import { createDeletedJobNotice } from '#core/sync/receiving/deletedJobs';
import { database, type TableName } from '#database/database';
import { createTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import { mergeEnteredValues } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import type { RowValues } from './field';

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

/** A deleted job isn't restored. The notice shows the entered texts, so that the user can call the office. */
export const reportEditsOfDeletedJob = (jobNumber: string, enteredTexts: readonly string[]): void =>
  events.emit('notice', createDeletedJobNotice(jobNumber, enteredTexts.filter(Boolean)));

/**
 * Stores a deleted row again. If the row is an item that was merged into another one, the other item gets the entered
 * values. Returns the IDs of the stored rows.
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
