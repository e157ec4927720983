import type { BatchOptions, Statement } from '#device/sql/sql';

const DELETES_ROWS = /^\s*DELETE/i;

/** Matches the statements that note in the change log when changes were sent. They run before the changes are sent. */
const NOTES_SENDING = /^\s*UPDATE Sync SET lastupdated\b/i;

/**
 * Returns what a transaction may do on a full device. Deleting must always be possible, because it frees storage, and
 * because changes are deleted from the change log when the server has stored them. It must also be possible to note
 * that changes were sent. Otherwise, a full device would send the same changes again and again, or none at all.
 */
export function storageOptionsOf(statements: readonly Statement[]): BatchOptions {
  const deletesRows = statements.some(({ sql }) => DELETES_ROWS.test(sql));
  const notesSending = statements.some(({ sql }) => NOTES_SENDING.test(sql));
  return { skipsRoomCheck: deletesRows, mayUseReserve: deletesRows || notesSending };
}
