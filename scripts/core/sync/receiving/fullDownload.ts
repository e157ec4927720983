import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { mainKeyColumn } from './keys';

/*
 * A full download replaces all codes or all messages on the device. Rows and columns that it doesn't contain no longer
 * exist at the office, so they are deleted here, too. Two kinds of rows stay: those with pending changes, and those
 * that have no key of the office yet. Their changes may be pending in another user's change log.
 */

/**
 * The office has sent all codes or all messages. Returns the statements that empty the table before they are stored.
 * Rows with pending changes stay, and those that were created here and have no key of the office yet. Rows that were on
 * the device before are inserted with their old row IDs, because the change log (`Sync`) refers to rows by their ID.
 */
async function prepareTableReplacement(
  { db }: SyncRun,
  table: string,
  downloadedRows: readonly ReceivedRow[],
): Promise<Statement[]> {
  // The pending changes are read first, because they are in another database file than the codes.
  const changes = await database.qp<{ sid: string }>({
    query: 'SELECT sid FROM Sync WHERE stable = ?',
    values: [table],
    db,
  });
  const changedRowIds = new Set(changes.map(({ sid }) => Number(sid)));
  const replacedRowIds = JSON.stringify(
    downloadedRows.map(({ tableID }) => Number(tableID)).filter((id) => id && !changedRowIds.has(id)),
  );
  const idList = '(SELECT value FROM json_each(?))';
  return [
    {
      sql: `DELETE FROM ${table} WHERE (${mainKeyColumn(table)} != '' OR tableID IN ${idList}) AND tableID NOT IN ${idList}`,
      values: [replacedRowIds, JSON.stringify([...changedRowIds])],
    },
    { sql: `INSERT INTO ${table} (tableID) SELECT DISTINCT value FROM json_each(?)`, values: [replacedRowIds] },
  ];
}

/** Returns the statements that empty the table of messages, if this run downloads all messages. */
export const prepareMessageReplacement = async (run: SyncRun, { rowsToStore }: IncomingRows): Promise<Statement[]> =>
  run.kind === 'ChatSync_ALL' ? prepareTableReplacement(run, 'Chat', rowsToStore.Chat ?? []) : [];

/** Returns the statements that empty the tables of codes and translations, if this run downloads all codes. */
export async function prepareCodeReplacement(
  run: SyncRun,
  { rowsToStore: { Code, Language } }: IncomingRows,
): Promise<Statement[]> {
  if (run.kind !== 'CodeSync_ALL' || !Code) return [];
  return [
    ...(await prepareTableReplacement(run, 'Code', Code)),
    ...(Language ? await prepareTableReplacement(run, 'Language', Language) : []),
  ];
}
