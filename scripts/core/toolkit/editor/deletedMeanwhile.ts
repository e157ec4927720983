import { workedIn } from '#core/sync/receiving/deletedJobs';
import { database, type TableName } from '#database/database';
import { newEntryKey } from '#database/reading/entryKeys';
import { remcost } from '#records/items/remcost';
import { besideNotes } from '#records/items/takeOver';
import { events } from '#session/events';
import type { Cells } from './field';

/** The whole row, as one that the office has never had. */
function asNew(table: TableName, row: Cells): Cells {
  const { pk, unique = '', status, date, time, token } = database.syncTables[table]!;
  // The rest of a key says where the row belongs.
  const own = table === 'Remcost' ? ['rcid', 'riid'] : [pk.split(',')[0]!];
  const left = new Set(['tableID', ...own, status, date, time, token]);
  return {
    ...Object.fromEntries(Object.entries(row).filter(([column]) => !left.has(column))),
    ...(unique && { [unique]: crypto.randomUUID() }),
    ...(table === 'Diary' && { ddid: newEntryKey() }),
  };
}

/** The job whose form is open was deleted: what the user has typed into it is the office's to judge. */
export const passOn = (job: string, entered: readonly string[]): void =>
  events.emit('notice', workedIn(job, entered.filter(Boolean)));

/**
 * Somebody has deleted the row whose form is open: what the user saves stays, with the rest of it.
 * A line that has become a piece meanwhile is not deleted: it goes there.
 */
export async function keepDeleted(table: TableName, before: Cells, entered: Cells): Promise<number[]> {
  const [piece] = table === 'Remcost' ? await remcost.getByTid(Number(before.tableID)) : [];
  if (piece) return remcost.save({ ...besideNotes(piece, entered), tableID: piece.tableID });
  return database.save(table, asNew(table, { ...before, ...entered }));
}
