import { database } from '#database/database';
import { loadCodesAll, loadLanguages } from '#records/codes/loadCodes';
import { forgetUsers, getUserCodes, setOfficeCodes } from '#session/access/userData';
import { settingsUserOf } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { ReceivedRow, ReceivedTables } from '../wire/reply';
import type { IncomingRows } from './incoming';

/** The user's own settings that the office did not send come back with the others. */
export function addUserCodes({ kind }: SyncRun, updates: ReceivedTables): void {
  const received = updates.Code ?? [];
  const sent = new Set(received.map(({ rowid }) => rowid));
  const own = getUserCodes(settingsUserOf(kind)).filter(({ rowid }) => rowid && !sent.has(rowid));
  if (own.length) updates.Code = [...received, ...own.map(({ tableID: _, ...row }) => row as unknown as ReceivedRow)];
}

/** What a full download brings is nobody's own choice yet. A blank value may be left out there. */
export function storeOfficeCodes({ kind }: SyncRun, { Code = [] }: ReceivedTables): void {
  if (kind !== 'CodeSync_ALL') return;
  const shared = Code.filter(({ ctype }) => ctype === 'Menu' || ctype === 'Setting');
  setOfficeCodes(shared.map((row) => ({ ...row, cvalue: row.cvalue ?? '' })));
}

/** Without a single code nobody could sign in any more: such a download counts as failed, and the old codes stay. */
export function hasRequiredCodes({ kind }: SyncRun, { Code = [] }: ReceivedTables): boolean {
  return kind !== 'CodeSync_ALL' || Code.some(({ csyncstatus }) => csyncstatus !== 'D');
}

/** Brings codes and translations up to date. */
export async function reloadReceivedCodes(
  { kind }: SyncRun,
  { rowsToStore: { Code, Language }, deletedRows }: IncomingRows,
): Promise<void> {
  if (kind === 'CodeSync_ALL') forgetUsers();
  if (kind === 'CodeSync_ALL' || Code?.length || deletedRows.Code?.length) await loadCodesAll();
  else if (Language || deletedRows.Language) await loadLanguages().catch(database.err('Language'));
}
