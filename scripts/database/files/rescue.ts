import type { SqlFile, SqlRow, SqlValue } from '#device/sql/sql';
import { localTables } from '../map/columns';
import { isDamageError } from './damage';
import { prepareInsertsWithIds } from './rowBatch';

const PIECE = 100;

type Rows = readonly SqlRow[];

/** Nothing when the damage is in the way. */
async function read(file: SqlFile, sql: string, ...values: SqlValue[]): Promise<Rows | undefined> {
  try {
    return (await file.run([{ sql, values }]))[0]?.rows;
  } catch (error) {
    if (!isDamageError(error)) throw error;
    return undefined;
  }
}

/** The row ids stand in the table and once more in an index, which is smaller: it is the likelier to be whole. */
async function idsOf(file: SqlFile, table: string): Promise<SqlValue[]> {
  const query = `SELECT DISTINCT tableID FROM ${table}`;
  const found =
    (await read(file, `${query} INDEXED BY ${table}_tableID`)) ?? (await read(file, `${query} NOT INDEXED`));
  return (found ?? []).map(({ tableID }) => tableID as SqlValue);
}

/** What can't be read together is read in halves, down to the rows that are lost. */
async function rowsOf(file: SqlFile, table: string, ids: readonly SqlValue[]): Promise<Rows> {
  const query = `SELECT * FROM ${table} WHERE tableID IN (SELECT value FROM json_each(?))`;
  const found = await read(file, query, JSON.stringify(ids));
  const half = ids.length >> 1;
  if (found || !half) return found ?? [];
  return [...(await rowsOf(file, table, ids.slice(0, half))), ...(await rowsOf(file, table, ids.slice(half)))];
}

/** Row ids that were used once are never given out again, also when their rows are gone. */
export async function copySequences(from: SqlFile, to: SqlFile): Promise<void> {
  const known = (await read(from, 'SELECT name, seq FROM sqlite_sequence')) ?? [];
  await to.run(
    known.map(({ name, seq }) => ({
      sql: 'UPDATE sqlite_sequence SET seq = max(seq, ?) WHERE name = ?',
      values: [seq as SqlValue, name as SqlValue],
    })),
  );
}

/** Copies all rows that a damaged file still yields into a new one, under their own row ids. */
export async function copyReadableRows(from: SqlFile, to: SqlFile): Promise<void> {
  // Without it, a page full of rubbish reads as rows full of rubbish.
  await read(from, 'PRAGMA cell_size_check = ON');
  await copySequences(from, to);
  for (const table of localTables().keys()) {
    const ids = await idsOf(from, table);
    // Photos weigh megabytes.
    const size = table === 'File' ? 1 : PIECE;
    for (let start = 0; start < ids.length; start += size) {
      const rows = await rowsOf(from, table, ids.slice(start, start + size));
      const own = rows.map(({ tableID }) => Number(tableID));
      await to.run(prepareInsertsWithIds(table, rows, own));
    }
  }
  // A job without a position comes from the office once more, with all that was lost of it.
  await to.run([{ sql: "UPDATE Removal SET rsynctoken = ''" }]);
}
