import type { SqlFile, SqlRow, SqlValue } from '#device/sql/sql';
import { localTables } from '../map/columns';
import { isDamageError } from './damage';
import { prepareInsertsWithIds } from './rowBatch';

const BATCH_SIZE = 100;

type Rows = readonly SqlRow[];

/** Reads rows from a damaged file. Returns undefined if some of them can't be read because of the damage. */
async function tryToRead(file: SqlFile, sql: string, ...values: SqlValue[]): Promise<Rows | undefined> {
  try {
    return (await file.run([{ sql, values }]))[0]?.rows;
  } catch (error) {
    if (!isDamageError(error)) throw error;
    return undefined;
  }
}

/**
 * Returns the row IDs of a table in a damaged file. They are also in an index, which is smaller than the table. So it
 * is less likely to be damaged, and is read first.
 */
async function readRowIds(file: SqlFile, table: string): Promise<SqlValue[]> {
  const query = `SELECT DISTINCT tableID FROM ${table}`;
  const rows =
    (await tryToRead(file, `${query} INDEXED BY ${table}_tableID`)) ?? (await tryToRead(file, `${query} NOT INDEXED`));
  return (rows ?? []).map(({ tableID }) => tableID as SqlValue);
}

/**
 * Reads rows from a damaged database file, and leaves out those that can't be read any more. If reading all rows at
 * once fails, each half is read by itself, and so on. In the end, only the damaged rows are missing.
 */
async function readUndamagedRows(file: SqlFile, table: string, rowIds: readonly SqlValue[]): Promise<Rows> {
  const query = `SELECT * FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))`;
  const rows = await tryToRead(file, query, JSON.stringify(rowIds));
  const middle = Math.floor(rowIds.length / 2);
  if (rows) return rows;
  if (!middle) return []; // the only row is damaged
  return [
    ...(await readUndamagedRows(file, table, rowIds.slice(0, middle))),
    ...(await readUndamagedRows(file, table, rowIds.slice(middle))),
  ];
}

/** Copies the highest row ID of each table. A row ID is never used again, even if its row was lost. */
export async function copySequences(from: SqlFile, to: SqlFile): Promise<void> {
  const sequences = (await tryToRead(from, 'SELECT name, seq FROM sqlite_sequence')) ?? [];
  await to.run(
    sequences.map(({ name, seq }) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [seq as SqlValue, name as SqlValue],
    })),
  );
}

/**
 * Copies all rows that can still be read from a damaged database file into a new one. They keep their row IDs. Lost
 * rows of jobs are received from the server again.
 */
export async function copyReadableRows(from: SqlFile, to: SqlFile): Promise<void> {
  // Without this check, damaged rows would be read as rows with random values.
  await tryToRead(from, 'PRAGMA cell_size_check = ON');
  await copySequences(from, to);
  for (const table of localTables().keys()) {
    const rowIds = await readRowIds(from, table);
    // A photo may have several megabytes, so files are copied one by one.
    const batchSize = table === 'File' ? 1 : BATCH_SIZE;
    for (let start = 0; start < rowIds.length; start += batchSize) {
      const rows = await readUndamagedRows(from, table, rowIds.slice(start, start + batchSize));
      const copiedIds = rows.map(({ tableID }) => Number(tableID));
      await to.run(prepareInsertsWithIds(table, rows, copiedIds));
    }
  }
  // Without a sync token, the server sends each job as a whole again, including the rows that were lost.
  await to.run([{ sql: "UPDATE Removal SET rsynctoken = ''" }]);
}
