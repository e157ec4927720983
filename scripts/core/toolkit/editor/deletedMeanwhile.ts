import { jobDeletedNotice } from '#core/sync/receiving/deletedJobs';
import { database, type TableName } from '#database/database';
import { createTemporaryEntryId } from '#database/reading/temporaryEntryIds';
import { addToNotes } from '#records/items/mergeIntoItem';
import { remcost } from '#records/items/remcost';
import { events } from '#session/events';
import type { RowValues } from './field';

/** The whole row, as one that the office has never had. */
function asNew(table: TableName, row: RowValues): RowValues {
  const { pk, clientIdColumn = '', status, date, time, token } = database.syncTables[table]!;
  // The rest of a key says where the row belongs.
  const own = table === 'Remcost' ? ['rcid', 'riid'] : [pk.split(',')[0]!];
  const left = new Set(['tableID', ...own, status, date, time, token]);
  return {
    ...Object.fromEntries(Object.entries(row).filter(([column]) => !left.has(column))),
    ...(clientIdColumn && { [clientIdColumn]: crypto.randomUUID() }),
    ...(table === 'Diary' && { ddid: createTemporaryEntryId() }),
  };
}

/** The job whose form is open was deleted: what the user has typed into it is the office's to judge. */
export const noticeEditsOfDeletedJob = (job: string, entered: readonly string[]): void =>
  events.emit('notice', jobDeletedNotice(job, entered.filter(Boolean)));

/**
 * Somebody has deleted the row whose form is open: what the user saves stays, with the rest of it.
 * A line that has become a piece meanwhile is not deleted: it goes there.
 */
export async function restoreDeletedRow(table: TableName, before: RowValues, entered: RowValues): Promise<number[]> {
  const [piece] = table === 'Remcost' ? await remcost.getByTid(Number(before.tableID)) : [];
  if (piece) return remcost.save({ ...addToNotes(piece, entered), tableID: piece.tableID });
  return database.save(table, asNew(table, { ...before, ...entered }));
}
