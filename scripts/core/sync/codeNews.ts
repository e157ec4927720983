import { database } from '../../database/database';
import { loadCodes, loadCodesAll } from '../../database/records/loadCodes';
import type { Statement } from '../../device/sql/sql';
import { bb } from '../session/bb';
import type { Incoming } from './incoming';
import { userOf } from './kinds';
import type { ReceivedRow, ReceivedTables } from './reply';
import type { Run } from './run';
import { forgetUsers, getUserCodes } from './userData';

/** The user's own settings that the office did not send come back with the others. */
export function addUserCodes({ kind }: Run, updates: ReceivedTables): void {
  const received = updates.Code ?? [];
  const sent = new Set(received.map(({ rowid }) => rowid));
  const own = getUserCodes(userOf(kind)).filter(({ rowid }) => rowid && !sent.has(rowid));
  if (own.length) updates.Code = [...received, ...own.map(({ tableID: _, ...row }) => row as unknown as ReceivedRow)];
}

/** Without a single code nobody could sign in any more: such a download counts as failed, and the old codes stay. */
export function hasCodes({ kind }: Run, { Code = [] }: ReceivedTables): boolean {
  if (kind !== 'CodeSync_ALL' || Code.length) return true;
  bb.set('Sync', 'failed');
  return false;
}

/**
 * What a full download leaves out is gone in the office, unless it waits to be sent. What has no key yet does so too,
 * perhaps in the log of another user.
 */
export async function dropOthers({ db }: Run, table: 'Code' | 'Language', rows: ReceivedRow[]): Promise<Statement[]> {
  if (!rows.length) return [];
  const query = 'SELECT sid FROM Sync WHERE stable = ?';
  const waiting = await database.qp<{ sid: string }>({ query, values: [table], db });
  return [
    {
      sql: `DELETE FROM ${table} WHERE rowid != '' AND rowid NOT IN (SELECT value FROM json_each(?))
        AND tableID NOT IN (SELECT value FROM json_each(?))`,
      values: [JSON.stringify(rows.map(({ rowid }) => rowid)), JSON.stringify(waiting.map(({ sid }) => Number(sid)))],
    },
  ];
}

/** Brings the code buffer up to date; a received row may hold no more than the columns that changed. */
export async function refreshBuffer(run: Run, { set: { Code = [] }, gone }: Incoming): Promise<void> {
  if (run.kind === 'CodeSync_ALL') {
    forgetUsers();
    await loadCodesAll();
    return;
  }
  const val = Code.flatMap(({ rowid }) => rowid || []);
  const stored = val.length ? await database.q({ table: 'Code', conditions: [{ name: 'rowid', op: 'in', val }] }) : [];
  const deleted = (gone.Code ?? []).map((row) => ({ ...(row as never as (typeof stored)[number]), DELETE: true }));
  if (stored.length || deleted.length) await loadCodes([...stored, ...deleted]);
}
