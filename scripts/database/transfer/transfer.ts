import type { SqlRow, Statement } from '#device/sql/sql';
import { varcheck } from '#values/varcheck';
import { lockWritesWhile } from '../files/accessQueue';
import { codesDb, type Db, dbBeforeSignIn, getDb, isCodeTable, openUserFile, runStatements } from '../files/files';
import { prepareInsertsWithIds } from '../files/rowBatch';
import { localTables } from '../map/columns';
import { forgetServerNumbers } from '../reading/jobNumbers';
import { prepareCodeCopies, restoreEditedCodes } from '../writing/ownCodes';
import { resetSyncCount } from '../writing/upkeep';
import { runAndLogFailure } from '../writing/write';
import { prepareReplacedRowDeletion } from './copies';
import { NewRowIds } from './rowIds';
import { prepareCodeRestore, readUnsentCodes } from './unsentCodes';

/*
 * Copies rows from one database into another: from a backup, or from the database that is used before the first login.
 * Some rows refer to others by their row ID, which changes when they are copied. So these references are changed as
 * well.
 */

type TableRows = ReadonlyMap<string, readonly SqlRow[]>;

/** The content of a backup: the name of a table, then its rows, then the name of the next table, and so on. */
export type ExportedData = (string | SqlRow[])[];

async function readAllTables(db: Db): Promise<TableRows> {
  const tables = [...localTables().keys()].sort();
  const results = await runStatements(
    db,
    tables.map((table) => ({ sql: `SELECT '1' AS groupId, * FROM ${table} ORDER BY tableID` })),
  );
  return new Map(tables.map((table, index) => [table, results[index]?.rows ?? []]));
}

/** Returns the name of a table in its right spelling, such as "Remcost" for "remcost". */
const findTable = (name: unknown): string | undefined =>
  [...localTables().keys()].find((table) => table.toLowerCase() === String(name).toLowerCase());

const isRowId = (value: unknown): boolean => /^[1-9]\d*$/.test(String(value));

/**
 * Changes the row ID of the owner to which a file belongs. Files of a review refer to their answer in the column
 * `firef`. Their column `fiitem` has the code of the question. All other files refer to their owner in `fiitem`.
 */
function relinkFile(row: SqlRow, newIds: NewRowIds): SqlRow {
  if (row.fitype === 'Draft') return relinkDraft(row, newIds);
  const isReviewSignature = row.fitype === 'Signature' && !row.fitable;
  const ownerTable = isReviewSignature ? 'Rating' : findTable(row.fitable);
  const linkColumn = ownerTable === 'Rating' ? 'firef' : 'fiitem';
  return ownerTable && !isCodeTable(ownerTable) && isRowId(row[linkColumn])
    ? { ...row, [linkColumn]: newIds.newIdOfReference(ownerTable, row[linkColumn] ?? '') }
    : row;
}

/** Matches 12 in `<img data-file=\"12\">`. The HTML of a draft is stored as JSON, which has a "\" before each quote. */
const PHOTO_ID_IN_DRAFT = /(?<=data-file=\\")\d+/g;

/** Changes the row IDs of the photos in a report that hasn't been signed by everybody yet. */
function relinkDraft(row: SqlRow, newIds: NewRowIds): SqlRow {
  const fidata = String(row.fidata).replace(PHOTO_ID_IN_DRAFT, (id) => String(newIds.newIdOfReference('File', id)));
  return { ...row, fidata };
}

/** Changes the row IDs of the attachments of a message in the outbox. */
function relinkMessage(row: SqlRow, newIds: NewRowIds): SqlRow {
  const outboxDetails = row.chfolder === 'outbox' && varcheck.isJSON(String(row.chhistory ?? ''));
  if (!outboxDetails || !('attachids' in outboxDetails) || !Array.isArray(outboxDetails.attachids)) return row;
  const attachids = outboxDetails.attachids.map((id) => newIds.newIdOfReference('File', String(id)));
  return { ...row, chhistory: JSON.stringify({ ...outboxDetails, attachids }) };
}

/**
 * Changes the row IDs by which a row refers to others. These are entries of the change log, files and messages. Codes
 * are in a database of their own, so references to them aren't changed here.
 */
function relinkRow(table: string, row: SqlRow, newIds: NewRowIds): SqlRow {
  if (table === 'Sync' || table === 'Taken') {
    const changedTable = findTable(row.stable);
    return changedTable && !isCodeTable(changedTable)
      ? { ...row, sid: newIds.newIdOfReference(changedTable, row.sid ?? '') }
      : row;
  }
  if (table === 'Chat') return relinkMessage(row, newIds);
  return table === 'File' ? relinkFile(row, newIds) : row;
}

/**
 * Adds rows of many tables to a database, either all or none. `areOwn` is true if the rows were written in this very
 * database. `extraStatements` run in the same transaction.
 */
async function addTables(
  db: Db,
  tables: TableRows,
  extraStatements: readonly Statement[] = [],
  areOwn = false,
): Promise<void> {
  const [sequences] = await runStatements(db, [{ sql: 'SELECT name, seq FROM sqlite_sequence' }]);
  const newIds = new NewRowIds(sequences?.rows ?? [], areOwn);
  const copyDeletions = await prepareReplacedRowDeletion(db, tables, newIds);
  // All rows get their new IDs first, because a row may refer to one of a later table.
  const tablesWithIds = [...tables].map(([table, rows]) => ({
    table,
    rows,
    rowIds: rows.map((row, index) => newIds.newIdOf(table, row.tableID ?? `new ${index}`)),
  }));
  const inserts = tablesWithIds.flatMap(({ table, rows, rowIds }) => {
    const relinkedRows = rows.map((row) => relinkRow(table, row, newIds));
    return prepareInsertsWithIds(table, relinkedRows, rowIds);
  });
  await runAndLogFailure(() =>
    runStatements(db, [...copyDeletions, ...inserts, ...newIds.prepareSequenceUpdates(), ...extraStatements]),
  );
}

/**
 * Adds a user's backup to their database. Its codes are stored in the codes' database first. One transaction can't
 * write into two files. So if the rest can't be stored, the codes are changed back.
 */
async function addUserTables(db: Db, tables: TableRows, areOwn: boolean): Promise<void> {
  const { log, files, writes, undo } = await prepareCodeRestore(db, tables);
  await runAndLogFailure(() => runStatements(codesDb, writes));
  try {
    // The totals in `Counted` aren't restored, because they belong to the old row IDs of the jobs.
    const restoredTables = new Map(tables).set('Code', []).set('Counted', []).set('Sync', log).set('File', files);
    await addTables(db, restoredTables, await prepareCodeCopies(log), areOwn);
    const jobs = tables.get('Removal') ?? [];
    const entries = tables.get('Diary') ?? [];
    forgetServerNumbers([...jobs.map(({ rnumber }) => rnumber), ...entries.map(({ ddid }) => ddid)]);
  } catch (error) {
    await runStatements(codesDb, undo);
    throw error;
  }
}

/**
 * Whether anything was saved before somebody signed in. This quick check avoids reading all tables, which takes longer.
 */
async function hasRowsBeforeLogin(): Promise<boolean> {
  const tables = [...localTables().keys()].filter((table) => !isCodeTable(table));
  const sql = tables.map((table) => `SELECT 1 FROM ${table}`).join(' UNION ALL ');
  return !!(await runStatements(dbBeforeSignIn, [{ sql: `${sql} LIMIT 1` }]))[0]?.rows.length;
}

/**
 * Moves everything that was saved before the first login into the user's database. The table `moved_rows` has the
 * highest row ID that was moved for each table. If the app ends before the old rows are deleted, they aren't moved a
 * second time.
 */
async function moveRowsBeforeLogin(db: Db): Promise<void> {
  if (!(await hasRowsBeforeLogin())) return;
  const tablesToMove = [...(await readAllTables(dbBeforeSignIn))].filter(
    ([table, rows]) => rows.length && !isCodeTable(table),
  );
  const [, movedResult] = await runStatements(db, [
    { sql: 'CREATE TABLE IF NOT EXISTS moved_rows (name TEXT PRIMARY KEY, last INTEGER)' },
    { sql: 'SELECT name, last FROM moved_rows' },
  ]);
  const lastMovedIds = new Map(movedResult?.rows.map(({ name, last }) => [name, Number(last)]));
  const isNotMovedYet = (table: string) => (row: SqlRow) => Number(row.tableID) > (lastMovedIds.get(table) ?? 0);
  const lastIds = tablesToMove.map(([table, rows]) => ({ table, lastId: Number(rows.at(-1)?.tableID) }));
  await lockWritesWhile(db, () =>
    addTables(
      db,
      new Map(tablesToMove.map(([table, rows]) => [table, rows.filter(isNotMovedYet(table))])),
      lastIds.map(({ table, lastId }) => ({ sql: 'REPLACE INTO moved_rows VALUES (?, ?)', values: [table, lastId] })),
    ),
  );
  await runStatements(
    dbBeforeSignIn,
    lastIds.map(({ table, lastId }) => ({ sql: `DELETE FROM ${table} WHERE tableID <= ?`, values: [lastId] })),
  );
  await runStatements(db, [{ sql: 'DELETE FROM moved_rows' }]);
}

let hasOpenedUser = false;

/** Opens the database of a user who signs in, and makes it the current one. */
export const openUser = (name: string): Promise<void> =>
  openUserFile(name, async (db) => {
    if (!hasOpenedUser) await moveRowsBeforeLogin(db);
    hasOpenedUser = true;
    await restoreEditedCodes(db);
  }).then(resetSyncCount);

/** Returns how many rows are read at once. Files are large, so these are fewer. */
const pageSizeOf = (table: string): number => (table === 'File' ? 10 : 500);

/**
 * Exports a whole database for a backup. `onPage` is called with some rows at a time, so that not all have to be in
 * memory at once. It is called for each table, even if that is empty. Writes wait until the end, so that the rows fit
 * together.
 */
export const exportInBatches = (db: Db, onPage: (table: string, rows: SqlRow[]) => void): Promise<void> =>
  lockWritesWhile(db, async () => {
    for (const table of [...localTables().keys()].sort()) {
      if (table === 'Code' && db !== codesDb) {
        onPage(table, await readUnsentCodes(db));
        continue;
      }
      const pageSize = pageSizeOf(table);
      const sql = `SELECT '1' AS groupId, * FROM ${table} WHERE tableID > ? ORDER BY tableID LIMIT ${pageSize}`;
      let rows: SqlRow[] = [];
      do {
        const lastId = rows.at(-1)?.tableID ?? 0;
        rows = (await runStatements(db, [{ sql, values: [lastId] }]))[0]?.rows ?? [];
        onPage(table, rows);
      } while (rows.length === pageSize);
    }
  });

/** Returns a whole database for a backup, all at once. */
export async function exportData(db: Db): Promise<ExportedData> {
  const data: ExportedData = [];
  await exportInBatches(db, (table, rows) => data.push(table, rows));
  return [...groupByTable(data)].flatMap(([table, rows]) => [table, [...rows]]);
}

/** Returns the rows of a backup by table. A table may occur several times in the backup. */
export function groupByTable(data: ExportedData): TableRows {
  const tables = new Map<string, SqlRow[]>();
  let currentTable = '';
  for (const entry of data) {
    if (typeof entry === 'string') currentTable = entry;
    else tables.set(currentTable, [...(tables.get(currentTable) ?? []), ...entry]);
  }
  return tables;
}

/**
 * Restores a backup: adds its rows to the codes (`name` is "CODE") or to the database of a user, which becomes the
 * current one. `areOwn` is true if the backup was made of this very database, and not on another device.
 */
export async function importData(name: string, data: ExportedData, areOwn = false): Promise<void> {
  const isCodes = name.toUpperCase() === 'CODE';
  if (!isCodes) await openUser(name);
  const db = isCodes ? codesDb : getDb(name);
  await lockWritesWhile(db, () =>
    isCodes ? addTables(db, groupByTable(data)) : addUserTables(db, groupByTable(data), areOwn),
  );
  await resetSyncCount();
}
