import type { SqlRow, Statement } from '#device/sql/sql';
import { varcheck } from '#values/varcheck';
import { lockWritesWhile } from '../files/accessQueue';
import { type Db, dbBeforeSignIn, getDb, isSharedTable, openUserFile, runStatements, sharedDb } from '../files/files';
import { prepareInsertsWithIds } from '../files/rowBatch';
import { localTables } from '../map/columns';
import { forgetServerNumbers } from '../reading/jobNumbers';
import { prepareReferenceDataCopies, restoreEditedCodes } from '../writing/ownCodes';
import { resetSyncCount } from '../writing/upkeep';
import { runAndLogFailure } from '../writing/write';
import { prepareReplacedRowDeletion } from './copies';
import { NewRowIds } from './rowIds';
import { prepareReferenceDataRestore, readUnsentReferenceData } from './unsentCodes';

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

/** Returns "Remcost" for "remcost". */
function findTable(name: unknown): string | undefined {
  return [...localTables().keys()].find((table) => table.toLowerCase() === String(name).toLowerCase());
}

const isRowId = (value: unknown): boolean => /^[1-9]\d*$/.test(String(value));

/**
 * A photo refers to its item in the column `fiitem`. But files of a review refer to their answer in `firef`, and have
 * the code of the question in `fiitem`.
 */
function relinkFile(file: SqlRow, newIds: NewRowIds): SqlRow {
  const { fitype: fileType, fitable: tableOfOwner } = file;
  if (fileType === 'Draft') return relinkDraft(file, newIds);
  const isReviewSignature = fileType === 'Signature' && !tableOfOwner;
  const ownerTable = isReviewSignature ? 'Rating' : findTable(tableOfOwner);
  const linkColumn = ownerTable === 'Rating' ? 'firef' : 'fiitem';
  const ownerId = file[linkColumn];
  if (!ownerTable || isSharedTable(ownerTable) || !isRowId(ownerId)) return file;
  return { ...file, [linkColumn]: newIds.resolveReference(ownerTable, ownerId ?? '') };
}

/** Matches 12 in `<img data-file=\"12\">`. The HTML of a draft is stored as JSON, which has a "\" before each quote. */
const PHOTO_ID_IN_DRAFT = /(?<=data-file=\\")\d+/g;

/** A draft is a report that hasn't been signed by everybody yet. */
function relinkDraft(row: SqlRow, newIds: NewRowIds): SqlRow {
  const fidata = String(row.fidata).replace(PHOTO_ID_IN_DRAFT, (id) => String(newIds.resolveReference('File', id)));
  return { ...row, fidata };
}

function relinkMessage(row: SqlRow, newIds: NewRowIds): SqlRow {
  const outboxDetails = row.chfolder === 'outbox' && varcheck.isJSON(String(row.chhistory ?? ''));
  if (!outboxDetails || !('attachids' in outboxDetails) || !Array.isArray(outboxDetails.attachids)) return row;
  const attachids = outboxDetails.attachids.map((id) => newIds.resolveReference('File', String(id)));
  return { ...row, chhistory: JSON.stringify({ ...outboxDetails, attachids }) };
}

/** Reference data is in a database of its own, so references to it aren't changed here. */
function relinkRow(table: string, row: SqlRow, newIds: NewRowIds): SqlRow {
  // The pending changes, and those that the server has acknowledged recently.
  if (table === 'Sync' || table === 'Taken') {
    const { stable: tableName, sid: changedRowId } = row;
    const changedTable = findTable(tableName);
    if (!changedTable || isSharedTable(changedTable)) return row;
    return { ...row, sid: newIds.resolveReference(changedTable, changedRowId ?? '') };
  }
  if (table === 'Chat') return relinkMessage(row, newIds);
  return table === 'File' ? relinkFile(row, newIds) : row;
}

interface AddOptions {
  extraStatements?: readonly Statement[];
  areRowsFromThisDatabase?: boolean;
}

async function copyRowsInto(db: Db, tables: TableRows, options: AddOptions = {}): Promise<void> {
  const { extraStatements = [], areRowsFromThisDatabase } = options;
  const [sequences] = await runStatements(db, [{ sql: 'SELECT name, seq FROM sqlite_sequence' }]);
  const newIds = new NewRowIds(sequences?.rows ?? [], { areRowsFromThisDatabase });
  const replacedRowDeletions = await prepareReplacedRowDeletion(db, tables, newIds);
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
    runStatements(db, [...replacedRowDeletions, ...inserts, ...newIds.prepareSequenceUpdates(), ...extraStatements]),
  );
}

/**
 * The reference data in a user's backup, such as changed settings, is stored in a database of its own. One transaction
 * can't write into two databases. So if the rest can't be stored, the changes of the reference data are undone.
 */
async function restoreUserRows(db: Db, tables: TableRows, areRowsFromThisDatabase: boolean): Promise<void> {
  const { log, files, writes, undo } = await prepareReferenceDataRestore(db, tables);
  await runAndLogFailure(() => runStatements(sharedDb, writes));
  try {
    // The totals in `Counted` aren't restored, because they belong to the old row IDs of the jobs.
    const restoredTables = new Map(tables).set('Code', []).set('Counted', []).set('Sync', log).set('File', files);
    await copyRowsInto(db, restoredTables, {
      extraStatements: await prepareReferenceDataCopies(log),
      areRowsFromThisDatabase,
    });
    const jobNumbers = (tables.get('Removal') ?? []).map(({ rnumber }) => rnumber);
    const diaryIds = (tables.get('Diary') ?? []).map(({ ddid }) => ddid);
    forgetServerNumbers([...jobNumbers, ...diaryIds]);
  } catch (error) {
    await runStatements(sharedDb, undo);
    throw error;
  }
}

/** This quick check avoids reading all tables, which takes longer. */
async function hasRowsBeforeLogin(): Promise<boolean> {
  const tables = [...localTables().keys()].filter((table) => !isSharedTable(table));
  const sql = tables.map((table) => `SELECT 1 FROM ${table}`).join(' UNION ALL ');
  return !!(await runStatements(dbBeforeSignIn, [{ sql: `${sql} LIMIT 1` }]))[0]?.rows.length;
}

/**
 * The app may be closed between the copying and the deletion of the old rows. So the table `moved_rows` has the highest
 * row ID that was already copied from each table, and these rows aren't copied a second time.
 */
async function moveRowsBeforeLogin(db: Db): Promise<void> {
  if (!(await hasRowsBeforeLogin())) return;
  const tablesToMove = [...(await readAllTables(dbBeforeSignIn))].filter(
    ([table, rows]) => rows.length && !isSharedTable(table),
  );
  const [, movedResult] = await runStatements(db, [
    { sql: 'CREATE TABLE IF NOT EXISTS moved_rows (name TEXT PRIMARY KEY, last INTEGER)' },
    { sql: 'SELECT name, last FROM moved_rows' },
  ]);
  const lastMovedIds = new Map(movedResult?.rows.map(({ name: table, last: lastId }) => [table, Number(lastId)]));
  const rowsToMove = new Map(
    tablesToMove.map(([table, rows]) => {
      const lastMovedId = lastMovedIds.get(table) ?? 0;
      return [table, rows.filter(({ tableID }) => Number(tableID) > lastMovedId)] as const;
    }),
  );
  const lastIds = tablesToMove.map(([table, rows]) => ({ table, lastId: Number(rows.at(-1)?.tableID) }));
  const recordMovedIds = lastIds.map(({ table, lastId }) => ({
    sql: 'REPLACE INTO moved_rows VALUES (?, ?)',
    values: [table, lastId],
  }));
  await lockWritesWhile(db, () => copyRowsInto(db, rowsToMove, { extraStatements: recordMovedIds }));
  await runStatements(
    dbBeforeSignIn,
    lastIds.map(({ table, lastId }) => ({ sql: `DELETE FROM ${table} WHERE tableID <= ?`, values: [lastId] })),
  );
  await runStatements(db, [{ sql: 'DELETE FROM moved_rows' }]);
}

let hasOpenedUser = false;

/** Also makes the user's database the current one. */
export async function openUser(name: string): Promise<void> {
  await openUserFile(name, async (db) => {
    if (!hasOpenedUser) await moveRowsBeforeLogin(db);
    hasOpenedUser = true;
    await restoreEditedCodes(db);
  });
  await resetSyncCount();
}

/** Files are large, so only a few of them are read at once. */
const pageSizeOf = (table: string): number => (table === 'File' ? 10 : 500);

/**
 * `onPage` is called with up to 500 rows of a table at a time, so that not all rows have to be in memory at once. For
 * an empty table, it is called with an empty list. Writes wait until the export is complete, so that the rows fit
 * together.
 */
export const exportInBatches = (db: Db, onPage: (table: string, rows: SqlRow[]) => void): Promise<void> =>
  lockWritesWhile(db, async () => {
    for (const table of [...localTables().keys()].sort()) {
      if (table === 'Code' && db !== sharedDb) {
        onPage(table, await readUnsentReferenceData(db));
        continue;
      }
      // Each row also has the constant column `groupId`, as in all other queries of the app.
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

export async function exportData(db: Db): Promise<ExportedData> {
  const data: ExportedData = [];
  await exportInBatches(db, (table, rows) => data.push(table, rows));
  return [...groupByTable(data)].flatMap(([table, rows]) => [table, [...rows]]);
}

/** A table may occur several times in a backup. */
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
 * If `name` is "CODE", adds the rows to the reference data. Otherwise, `name` is a user, whose database becomes the
 * current one and gets the rows. `isFromThisDatabase` says whether the backup was made of this very database, and not
 * on another device.
 */
export async function importData(name: string, data: ExportedData, isFromThisDatabase = false): Promise<void> {
  const isReferenceData = name.toUpperCase() === 'CODE';
  if (!isReferenceData) await openUser(name);
  const db = isReferenceData ? sharedDb : getDb(name);
  const tables = groupByTable(data);
  await lockWritesWhile(db, () =>
    isReferenceData ? copyRowsInto(db, tables) : restoreUserRows(db, tables, isFromThisDatabase),
  );
  await resetSyncCount();
}
