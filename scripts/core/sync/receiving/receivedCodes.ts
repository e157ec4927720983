import { database } from '#database/database';
import { loadCodesAll, loadLanguages } from '#records/codes/loadCodes';
import { deleteRememberedUsers, getUserCodes, setDefaultUserCodes } from '#session/access/userData';
import { isReferenceDataDownload, settingsUserOf } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { IncomingRows } from './incoming';

/*
 * Reference data is everything in the table `Code`: settings, menus, staff, questions, the catalogue and so on.
 */

/** In a download of a user's settings, those from their last session are kept, unless the server has sent them. */
export function addUserSettings({ kind }: SyncRun, receivedTables: ReceivedTables): void {
  const receivedCodes = receivedTables.Code ?? [];
  const receivedKeys = new Set(receivedCodes.map(({ rowid: key }) => key));
  const userCodes = getUserCodes(settingsUserOf(kind)).filter(({ rowid: key }) => key && !receivedKeys.has(key));
  if (!userCodes.length) return;
  const rowsWithoutId = userCodes.map(({ tableID: _, ...row }) => row as unknown as ReceivedRow);
  receivedTables.Code = [...receivedCodes, ...rowsWithoutId];
}

/** New users start with the menus and settings of the office, and not with the personal ones of the last user. */
export function storeDefaultMenusAndSettings({ kind }: SyncRun, { Code: referenceData = [] }: ReceivedTables): void {
  if (!isReferenceDataDownload(kind)) return;
  const menusAndSettings = referenceData.filter(({ ctype: type }) => type === 'Menu' || type === 'Setting');
  // The server may leave out an empty value.
  setDefaultUserCodes(menusAndSettings.map((row) => ({ ...row, cvalue: row.cvalue ?? '' })));
}

/** A full download without rows counts as failed. Without the list of staff in it, nobody could sign in any more. */
export function hasRequiredReferenceData({ kind }: SyncRun, { Code: referenceData = [] }: ReceivedTables): boolean {
  const hasRows = referenceData.some(({ csyncstatus: status }) => status !== 'D');
  return !isReferenceDataDownload(kind) || hasRows;
}

export async function reloadReceivedReferenceData(
  { kind }: SyncRun,
  { rowsToStore, deletedRows }: IncomingRows,
): Promise<void> {
  const isFullDownload = isReferenceDataDownload(kind);
  if (isFullDownload) deleteRememberedUsers();
  if (isFullDownload || rowsToStore.Code?.length || deletedRows.Code?.length) await loadCodesAll();
  else if (rowsToStore.Language || deletedRows.Language) await loadLanguages().catch(database.err('Language'));
}
