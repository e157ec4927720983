import type { Statement } from '#device/sql/sql';
import { processInBatches } from '#device/timing';
import { waitForDb } from '../files/accessQueue';
import { type Db, isSharedTable, runStatements, sharedDb } from '../files/files';
import {
  createRowBatch,
  isBlankRow,
  prepareInsert,
  prepareUpdate,
  type RowBatch,
  valuesByColumn,
} from '../files/rowBatch';
import { prepareAcknowledgedCopy, prepareLogDeletion, runAndCountPending, syncParamsOf } from './changeLog';
import { type ChangeSet, timestampOfLastReply } from './save';
import { runAndLogFailure, writeLogged } from './write';

export interface ReceivedOptions {
  /** By default, the database of the signed-in user. Reference data and translations have a database of their own. */
  db?: Db;
  /** These are removed from the change log, for example because the server has acknowledged them with this reply. */
  obsoleteChangeIds?: readonly number[];
  /** These run in the same transaction, after the rows are written. */
  userStatementsAfter?: readonly Statement[];
  /** These run in the same transaction, before the rows are written. */
  userStatementsBefore?: readonly Statement[];
  /** Reference data and translations have a transaction of their own. These run in it, before the rows are written. */
  codeStatementsBefore?: readonly Statement[];
}

const ALL_COLUMNS = '*';

/** By row, such as "Remcost/12". */
type PendingColumns = ReadonlyMap<string, readonly string[]>;

async function readPendingColumns(db: Db, obsoleteChangeIds: readonly number[]): Promise<PendingColumns> {
  // In the change log (`Sync`), `stable` and `sid` are the table and the ID of a row, and `sdata` the changed columns.
  const [result] = await runStatements(db, [
    {
      sql: `SELECT stable || '/' || sid AS changedRow,
        group_concat(iif(sstatus = 'A' OR sdata = '', '${ALL_COLUMNS}', sdata)) AS columns FROM Sync
        WHERE sstatus != 'D' AND tableID NOT IN (SELECT value FROM json_each(?)) GROUP BY stable, sid`,
      values: [JSON.stringify(obsoleteChangeIds)],
    },
  ]);
  return new Map(result?.rows.map(({ changedRow, columns }) => [String(changedRow), String(columns).split(',')]));
}

/**
 * Columns with pending changes keep the user's values. But if all columns of a row are pending, those that the server
 * assigns, such as the server key and the number of the job, are still taken from the received row, unless the user has
 * changed one of them.
 */
function prepareReceivedRows(batch: RowBatch, pendingColumns: PendingColumns): Statement[] {
  const { table } = batch;
  const serverColumns = syncParamsOf(table)?.ignore ?? [];
  return batch.rows.flatMap((row) => {
    if (isBlankRow(row)) return [];
    if (row.id === undefined) return [prepareInsert(batch, row)];
    const values = valuesByColumn(batch, row);
    const changedColumns = pendingColumns.get(`${table}/${row.id}`) ?? [];
    const isWholeRowPending = changedColumns.includes(ALL_COLUMNS);
    const localColumns = isWholeRowPending
      ? [...values.keys()].filter((column) => !serverColumns.includes(column) || changedColumns.includes(column))
      : changedColumns;
    for (const column of localColumns) values.delete(column);
    return values.size ? [prepareUpdate(table, values, row.id)] : [];
  });
}

/** The app can react to the user between two batches. */
const BATCH_SIZE = 500;

async function prepareReceivedTables(
  changeSet: ChangeSet,
  pendingColumns: PendingColumns,
  isSelected: (table: string) => boolean,
): Promise<Statement[]> {
  const statements: Statement[][] = [];
  for (const [table, rows = []] of Object.entries(changeSet)) {
    if (!isSelected(table)) continue;
    await processInBatches<object>(rows, BATCH_SIZE, (batch) =>
      statements.push(prepareReceivedRows(createRowBatch(table, batch), pendingColumns)),
    );
  }
  return statements.flat();
}

/**
 * The rows don't overwrite the user's pending changes, and aren't added to the change log. Call this inside
 * `lockWritesWhile`, together with everything that compares the received rows with the stored ones. Otherwise the user
 * could change a row in between.
 */
export async function saveReceived(
  changeSet: ChangeSet,
  {
    db,
    obsoleteChangeIds = [],
    userStatementsAfter = [],
    userStatementsBefore = [],
    codeStatementsBefore = [],
  }: ReceivedOptions = {},
): Promise<void> {
  const userDb = await waitForDb(db);
  const pendingColumns = await readPendingColumns(userDb, obsoleteChangeIds);
  const codeStatements = await prepareReceivedTables(changeSet, pendingColumns, isSharedTable);
  await writeLogged(
    sharedDb,
    [...codeStatementsBefore, ...codeStatements].map((statement) => ({ statement })),
  );
  const rowStatements = await prepareReceivedTables(changeSet, pendingColumns, (table) => !isSharedTable(table));
  await runAndLogFailure(() =>
    runAndCountPending(userDb, [
      prepareAcknowledgedCopy(obsoleteChangeIds, timestampOfLastReply()),
      prepareLogDeletion(obsoleteChangeIds),
      ...userStatementsBefore,
      ...rowStatements,
      ...userStatementsAfter,
    ]),
  );
}
