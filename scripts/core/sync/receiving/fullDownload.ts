import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';
import type { ReceivedRow } from './reply';

/*
 * A full download takes the place of all that the office knows: what it leaves out is gone there, and goes here too,
 * unless it waits to be sent. What has no key yet does so, perhaps in the log of another user.
 */

export function dropOtherMessages({ kind }: Run, { set: { Chat = [] } }: Incoming): Statement[] {
  if (kind !== 'ChatSync_ALL') return [];
  return [
    {
      sql: `DELETE FROM Chat WHERE mid != '' AND mid NOT IN (SELECT value FROM json_each(?))
        AND tableID NOT IN (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Chat')`,
      values: [JSON.stringify(Chat.map(({ mid }) => mid))],
    },
  ];
}

/** The changes that wait lie in another file than the codes. */
async function dropOthers({ db }: Run, table: 'Code' | 'Language', rows: ReceivedRow[] = []): Promise<Statement[]> {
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

export async function dropOtherCodes(run: Run, { set }: Incoming): Promise<Statement[]> {
  if (run.kind !== 'CodeSync_ALL') return [];
  return [...(await dropOthers(run, 'Code', set.Code)), ...(await dropOthers(run, 'Language', set.Language))];
}
