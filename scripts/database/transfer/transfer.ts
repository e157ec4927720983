import type { SqlRow, Statement } from '#device/sql/sql';
import { varcheck } from '#values/varcheck';
import { lockWritesWhile } from '../files/accessQueue';
import { codesDb, type Db, getDb, isCodeTable, openUserFile, runStatements, startDb } from '../files/files';
import { prepareInsertsWithIds } from '../files/rowBatch';
import { localTables } from '../map/columns';
import { forgetOfficeNumbers } from '../reading/jobNumbers';
import { prepareCodeCopies, restoreEditedCodes } from '../writing/ownCodes';
import { resetSyncCount } from '../writing/upkeep';
import { runAndLogFailure } from '../writing/write';
import { prepareCopyDeletion } from './copies';
import { NewRowIds } from './rowIds';
import { prepareCodeRestore, readUnsentCodes } from './unsentCodes';

type TableRows = ReadonlyMap<string, readonly SqlRow[]>;

/** Table names and their rows by turns, as a backup keeps them. */
export type ExportedData = (string | SqlRow[])[];

async function readTables(db: Db): Promise<TableRows> {
  const names = [...localTables().keys()].sort();
  const results = await runStatements(
    db,
    names.map((name) => ({ sql: `SELECT '1' AS groupId, * FROM ${name} ORDER BY tableID` })),
  );
  return new Map(names.map((name, i) => [name, results[i]?.rows ?? []]));
}

const tableNamed = (name: unknown): string | undefined =>
  [...localTables().keys()].find((table) => table.toLowerCase() === String(name).toLowerCase());

const isRowId = (value: unknown): boolean => /^[1-9]\d*$/.test(String(value));

/** A review's files name their answer in `firef` and its question's code in `fiitem`; its signatures name no table. */
function relinkedFile(row: SqlRow, ids: NewRowIds): SqlRow {
  if (row.fitype === 'Draft') return relinkedDraft(row, ids);
  const owner = row.fitype === 'Signature' && !row.fitable ? 'Rating' : tableNamed(row.fitable);
  const link = owner === 'Rating' ? 'firef' : 'fiitem';
  return owner && !isCodeTable(owner) && isRowId(row[link])
    ? { ...row, [link]: ids.newIdOfReference(owner, row[link] ?? '') }
    : row;
}

/** A paper that was being signed names its photos. */
function relinkedDraft(row: SqlRow, ids: NewRowIds): SqlRow {
  const fidata = String(row.fidata).replace(/(?<=data-file=\\")\d+/g, (id) => String(ids.newIdOfReference('File', id)));
  return { ...row, fidata };
}

/** A message in the outbox names its files. */
function relinkedMessage(row: SqlRow, ids: NewRowIds): SqlRow {
  const slip = row.chfolder === 'outbox' && varcheck.isJSON(String(row.chhistory ?? ''));
  if (!slip || !('attachids' in slip) || !Array.isArray(slip.attachids)) return row;
  const attachids = slip.attachids.map((id) => ids.newIdOfReference('File', String(id)));
  return { ...row, chhistory: JSON.stringify({ ...slip, attachids }) };
}

/** Log rows, files and messages name another row by its row id. Codes have their ids in their own database. */
function relinked(table: string, row: SqlRow, ids: NewRowIds): SqlRow {
  if (table === 'Sync' || table === 'Taken') {
    const changed = tableNamed(row.stable);
    return changed && !isCodeTable(changed) ? { ...row, sid: ids.newIdOfReference(changed, row.sid ?? '') } : row;
  }
  if (table === 'Chat') return relinkedMessage(row, ids);
  return table === 'File' ? relinkedFile(row, ids) : row;
}

/** Adds the rows, all or none, without change log; what they say of one another stays true. */
async function addTables(db: Db, tables: TableRows, also: readonly Statement[] = [], areOwn = false): Promise<void> {
  const [sequences] = await runStatements(db, [{ sql: 'SELECT name, seq FROM sqlite_sequence' }]);
  const ids = new NewRowIds(sequences?.rows ?? [], areOwn);
  const replaced = await prepareCopyDeletion(db, tables, ids);
  const numbered = [...tables].map(([table, rows]) => ({
    table,
    rows,
    own: rows.map((row, i) => ids.newIdOf(table, row.tableID ?? `new ${i}`)),
  }));
  const inserts = numbered.flatMap(({ table, rows, own }) => {
    const linked = rows.map((row) => relinked(table, row, ids));
    return prepareInsertsWithIds(table, linked, own);
  });
  await runAndLogFailure(() => runStatements(db, [...replaced, ...inserts, ...ids.prepareSequenceUpdates(), ...also]));
}

/** No transaction spans two files: the codes go first, and are taken back when the rest fails. */
async function addUserTables(db: Db, tables: TableRows, areOwn: boolean): Promise<void> {
  const { log, files, writes, undo } = await prepareCodeRestore(db, tables);
  await runAndLogFailure(() => runStatements(codesDb, writes));
  try {
    const restored = new Map(tables).set('Code', []).set('Counted', []).set('Sync', log).set('File', files);
    await addTables(db, restored, await prepareCodeCopies(log), areOwn);
    const [jobs = [], entries = []] = [tables.get('Removal'), tables.get('Diary')];
    forgetOfficeNumbers([...jobs.map(({ rnumber }) => rnumber), ...entries.map(({ ddid }) => ddid)]);
  } catch (error) {
    await runStatements(codesDb, undo);
    throw error;
  }
}

/** Nearly always there are none, and to read all columns of all tables takes its time. */
async function hasLeftovers(): Promise<boolean> {
  const tables = [...localTables().keys()].filter((table) => !isCodeTable(table));
  const sql = tables.map((table) => `SELECT 1 FROM ${table}`).join(' UNION ALL ');
  return !!(await runStatements(startDb, [{ sql: `${sql} LIMIT 1` }]))[0]?.rows.length;
}

/**
 * What was written before anybody had logged in becomes the user's. The marks tell, should the app be stopped
 * between the copy and the clearing, which rows have arrived already.
 */
async function moveLeftovers(db: Db): Promise<void> {
  if (!(await hasLeftovers())) return;
  const found = [...(await readTables(startDb))].filter(([table, rows]) => rows.length && !isCodeTable(table));
  const [, marks] = await runStatements(db, [
    { sql: 'CREATE TABLE IF NOT EXISTS moved_rows (name TEXT PRIMARY KEY, last INTEGER)' },
    { sql: 'SELECT name, last FROM moved_rows' },
  ]);
  const arrived = new Map(marks?.rows.map(({ name, last }) => [name, Number(last)]));
  const isMissing = (table: string) => (row: SqlRow) => Number(row.tableID) > (arrived.get(table) ?? 0);
  const lasts = found.map(([table, rows]) => ({ table, last: Number(rows.at(-1)?.tableID) }));
  await lockWritesWhile(db, () =>
    addTables(
      db,
      new Map(found.map(([table, rows]) => [table, rows.filter(isMissing(table))])),
      lasts.map(({ table, last }) => ({ sql: 'REPLACE INTO moved_rows VALUES (?, ?)', values: [table, last] })),
    ),
  );
  await runStatements(
    startDb,
    lasts.map(({ table, last }) => ({ sql: `DELETE FROM ${table} WHERE tableID <= ?`, values: [last] })),
  );
  await runStatements(db, [{ sql: 'DELETE FROM moved_rows' }]);
}

let hasSwitched = false;

/** Opens the user's database and makes it the current one. Rejects when that fails. */
export const openUser = (name: string): Promise<void> =>
  openUserFile(name, async (db) => {
    if (!hasSwitched) await moveLeftovers(db);
    hasSwitched = true;
    await restoreEditedCodes(db);
  }).then(resetSyncCount);

/** Rows that are read at once; a file weighs as much as hundreds of others. */
const pageSize = (table: string): number => (table === 'File' ? 10 : 500);

/**
 * Hands over everything in a database as it is at one moment, a page of rows at a time, so that it need not fit into
 * memory. Each table comes at least once, an empty one too.
 */
export const exportInBatches = (db: Db, take: (table: string, rows: SqlRow[]) => void): Promise<void> =>
  lockWritesWhile(db, async () => {
    for (const table of [...localTables().keys()].sort()) {
      if (table === 'Code' && db !== codesDb) {
        take(table, await readUnsentCodes(db));
        continue;
      }
      const sql = `SELECT '1' AS groupId, * FROM ${table} WHERE tableID > ? ORDER BY tableID LIMIT ${pageSize(table)}`;
      let rows: SqlRow[] = [];
      do {
        rows = (await runStatements(db, [{ sql, values: [rows.at(-1)?.tableID ?? 0] }]))[0]?.rows ?? [];
        take(table, rows);
      } while (rows.length === pageSize(table));
    }
  });

/** The same, all at once. */
export async function exportData(db: Db): Promise<ExportedData> {
  const data: ExportedData = [];
  await exportInBatches(db, (table, rows) => data.push(table, rows));
  return [...groupByTable(data)].flatMap(([name, rows]) => [name, [...rows]]);
}

export function groupByTable(data: ExportedData): TableRows {
  const tables = new Map<string, SqlRow[]>();
  let table = '';
  for (const entry of data) {
    if (typeof entry === 'string') table = entry;
    else tables.set(table, [...(tables.get(table) ?? []), ...entry]);
  }
  return tables;
}

/**
 * Adds a backup's rows to "CODE", or to a user's database, which becomes the current one. `areOwn` when it is the very one
 * that the backup was made of, and not that of another device.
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
