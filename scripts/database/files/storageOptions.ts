import type { BatchOptions, Statement } from '#device/sql/sql';

const DELETES_ROWS = /^\s*DELETE/i;
const NOTES_SENDING = /^\s*UPDATE Sync SET lastupdated\b/i;

/**
 * Even on a full device, rows can be deleted, because this frees storage, and because changes are deleted from the
 * change log when the server has stored them. The change log can also note that changes are about to be sent.
 * Otherwise, the device would send the same changes again and again, or none at all.
 */
export function storageOptionsOf(statements: readonly Statement[]): BatchOptions {
  const deletesRows = statements.some(({ sql }) => DELETES_ROWS.test(sql));
  const notesSending = statements.some(({ sql }) => NOTES_SENDING.test(sql));
  return { skipsRoomCheck: deletesRows, mayUseReserve: deletesRows || notesSending };
}
