import { database } from '#database/database';
import type { Statement } from '#device/sql/sql';
import { isReferenceDataDownload } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';
import { mainKeyColumn, rowIdOf } from './keys';
import { SELECT_JSON_VALUES } from './sqlParts';

/*
 * A full download replaces all reference data or all messages on the device. Rows and columns that are missing in the
 * download no longer exist on the server, so they are deleted here, too. Two kinds of rows stay: those with pending
 * changes, and those that have no server key yet. Their changes may be pending in another user's change log.
 */

/**
 * If a downloaded row was on the device before, it is inserted again with its old row ID, because the change log and
 * other rows may refer to this ID. The other columns are written later.
 */
async function prepareTableClearing(
  { db }: SyncRun,
  table: string,
  downloadedRows: readonly ReceivedRow[],
): Promise<Statement[]> {
  // Read the pending changes first, because they are in another database than the reference data.
  const changes = await database.qp<{ rowId: string }>({
    query: 'SELECT sid AS rowId FROM Sync WHERE stable = ?',
    values: [table],
    db,
  });
  const changedRowIds = new Set(changes.map(({ rowId }) => Number(rowId)));
  const reinsertedRowIds = JSON.stringify(downloadedRows.map(rowIdOf).filter((id) => id && !changedRowIds.has(id)));
  return [
    {
      sql: `DELETE FROM ${table}
        WHERE (${mainKeyColumn(table)} != '' OR tableID IN ${SELECT_JSON_VALUES}) AND tableID NOT IN ${SELECT_JSON_VALUES}`,
      values: [reinsertedRowIds, JSON.stringify([...changedRowIds])],
    },
    { sql: `INSERT INTO ${table} (tableID) SELECT DISTINCT value FROM json_each(?)`, values: [reinsertedRowIds] },
  ];
}

export const prepareMessageClearing = async (run: SyncRun, { rowsToStore }: IncomingRows): Promise<Statement[]> =>
  run.kind === 'ChatSync_ALL' ? prepareTableClearing(run, 'Chat', rowsToStore.Chat ?? []) : [];

export async function prepareReferenceDataClearing(
  run: SyncRun,
  { rowsToStore: { Code: referenceData, Language: translations } }: IncomingRows,
): Promise<Statement[]> {
  if (!isReferenceDataDownload(run.kind) || !referenceData) return [];
  return [
    ...(await prepareTableClearing(run, 'Code', referenceData)),
    ...(translations ? await prepareTableClearing(run, 'Language', translations) : []),
  ];
}
