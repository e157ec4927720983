import { database } from '#database/database';
import { loadCodesAll, loadLanguages } from '#records/codes/loadCodes';
import { deleteRememberedUsers, getUserCodes, setDefaultUserCodes } from '#session/access/userData';
import { settingsUserOf } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { IncomingRows } from './incoming';

/** Adds the user's own settings to the received codes, unless the office has sent them as well. */
export function addUserCodes({ kind }: SyncRun, receivedTables: ReceivedTables): void {
  const receivedCodes = receivedTables.Code ?? [];
  const receivedKeys = new Set(receivedCodes.map(({ rowid }) => rowid));
  const userCodes = getUserCodes(settingsUserOf(kind)).filter(({ rowid }) => rowid && !receivedKeys.has(rowid));
  if (userCodes.length)
    receivedTables.Code = [
      ...receivedCodes,
      ...userCodes.map(({ tableID: _, ...row }) => row as unknown as ReceivedRow),
    ];
}

/**
 * After a download of all codes, stores the menus and settings as the office has them. New users start with these, and
 * not with the own settings of the last user. The office may leave out a value that is empty.
 */
export function storeDefaultUserCodes({ kind }: SyncRun, { Code = [] }: ReceivedTables): void {
  if (kind !== 'CodeSync_ALL') return;
  const menusAndSettings = Code.filter(({ ctype }) => ctype === 'Menu' || ctype === 'Setting');
  setDefaultUserCodes(menusAndSettings.map((row) => ({ ...row, cvalue: row.cvalue ?? '' })));
}

/**
 * Returns false if a download of all codes contains no code. Such a download counts as failed, and the old codes stay.
 * Without any codes, nobody could sign in any more.
 */
export function hasRequiredCodes({ kind }: SyncRun, { Code = [] }: ReceivedTables): boolean {
  return kind !== 'CodeSync_ALL' || Code.some(({ csyncstatus }) => csyncstatus !== 'D');
}

/** Loads codes and translations from the database again, if the office has sent or deleted any. */
export async function reloadReceivedCodes(
  { kind }: SyncRun,
  { rowsToStore: { Code, Language }, deletedRows }: IncomingRows,
): Promise<void> {
  if (kind === 'CodeSync_ALL') deleteRememberedUsers();
  if (kind === 'CodeSync_ALL' || Code?.length || deletedRows.Code?.length) await loadCodesAll();
  else if (Language || deletedRows.Language) await loadLanguages().catch(database.err('Language'));
}
