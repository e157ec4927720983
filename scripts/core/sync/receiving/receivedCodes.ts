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

/** Adds the user's own settings to the received reference data, unless the server has sent them as well. */
export function addUserSettings({ kind }: SyncRun, receivedTables: ReceivedTables): void {
  const receivedCodes = receivedTables.Code ?? [];
  const receivedKeys = new Set(receivedCodes.map(({ rowid: key }) => key));
  const userCodes = getUserCodes(settingsUserOf(kind)).filter(({ rowid: key }) => key && !receivedKeys.has(key));
  if (!userCodes.length) return;
  const rowsWithoutId = userCodes.map(({ tableID: _, ...row }) => row as unknown as ReceivedRow);
  receivedTables.Code = [...receivedCodes, ...rowsWithoutId];
}

/**
 * After a full download of the reference data, stores the menus and settings as the office has set them. New users
 * start with these, and not with the personal settings of the last user. The server may leave out a value that is
 * empty.
 */
export function storeDefaultMenusAndSettings({ kind }: SyncRun, { Code: referenceData = [] }: ReceivedTables): void {
  if (!isReferenceDataDownload(kind)) return;
  const menusAndSettings = referenceData.filter(({ ctype: type }) => type === 'Menu' || type === 'Setting');
  setDefaultUserCodes(menusAndSettings.map((row) => ({ ...row, cvalue: row.cvalue ?? '' })));
}

/**
 * Returns false if a full download of the reference data contains no rows. Such a download counts as failed, and the
 * old reference data stays. Without the list of staff in it, nobody could sign in any more.
 */
export function hasRequiredReferenceData({ kind }: SyncRun, { Code: referenceData = [] }: ReceivedTables): boolean {
  const hasRows = referenceData.some(({ csyncstatus: status }) => status !== 'D');
  return !isReferenceDataDownload(kind) || hasRows;
}

/** Loads reference data and translations from the database again, if any of them were received or deleted. */
export async function reloadReceivedReferenceData(
  { kind }: SyncRun,
  { rowsToStore, deletedRows }: IncomingRows,
): Promise<void> {
  const isFullDownload = isReferenceDataDownload(kind);
  if (isFullDownload) deleteRememberedUsers();
  if (isFullDownload || rowsToStore.Code?.length || deletedRows.Code?.length) await loadCodesAll();
  else if (rowsToStore.Language || deletedRows.Language) await loadLanguages().catch(database.err('Language'));
}
