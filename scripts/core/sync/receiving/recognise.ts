import { database } from '#database/database';
import { syncTables } from '#database/map/syncTables';
import type { Run } from '../engine/run';
import { keyColumn, keyOf, localTable } from './keys';
import type { ReceivedRow } from './reply';
import { recogniseWords } from './words';

/** Row ids of deleted rows, by what the log still knows of them: the office's key, and the device's own mark. */
export type Deleted = ReadonlyMap<string, string>;

const trace = (table: string, column: string, value: unknown): string => `${table}.${column}=${value}`;

/** What was deleted here and is not on its way to the office yet. */
export async function readDeleted({ db }: Run, sent: readonly number[]): Promise<Deleted> {
  const entries = await database.qp<{ stable: string; sid: string; sdata: string }>({
    query: `SELECT stable, sid, sdata FROM Sync
      WHERE sstatus = 'D' AND tableID NOT IN (SELECT value FROM json_each(?))`,
    values: [JSON.stringify(sent)],
    db,
  });
  const traces = entries.flatMap(({ stable, sid, sdata }) =>
    Object.entries(JSON.parse(sdata || '{}')).map(([column, value]) => [trace(stable, column, value), sid] as const),
  );
  return new Map(traces);
}

interface Unanswered {
  mark: unknown;
  tableID: number;
  /** Its entry in the change log; none when the office has answered no more than "TRUE". */
  entry: number | null;
}

/** The device's own rows that have no key yet. */
async function readUnanswered({ db }: Run, name: string, marks: readonly unknown[]): Promise<Unanswered[]> {
  const { unique } = syncTables[name]!;
  if (!marks.length) return [];
  return database.qp({
    query: `SELECT ${unique} AS mark, own.tableID AS tableID, entry.tableID AS entry FROM ${localTable(name)} AS own
      LEFT JOIN Sync AS entry ON entry.stable = ? AND entry.sid = own.tableID AND entry.sstatus = 'A'
      WHERE ${keyColumn(name)} IN ('', '0') AND ${unique} IN (SELECT value FROM json_each(?))`,
    values: [localTable(name), JSON.stringify(marks)],
    db,
  });
}

/**
 * The office may have rows of this device whose answer was lost, or was no more than "TRUE". They come back as news,
 * and so do rows that were deleted here meanwhile. Each gets its row id again, and then counts as an answer: nothing
 * stands here twice, and nothing that was deleted returns. Answers the entries of the change log that this settles.
 */
export async function recognise(
  run: Run,
  name: string,
  rows: readonly ReceivedRow[],
  deleted: Deleted,
): Promise<number[]> {
  const { unique = '', status } = syncTables[name]!;
  const table = localTable(name);
  const strangers = rows.filter((row) => !row.tableID && row[status] !== 'D');
  const marks = strangers.flatMap((row) => row[unique] || []);
  const unanswered = await readUnanswered(run, name, marks);
  const own = new Map(unanswered.map((row) => [row.mark, row.tableID]));
  if (!unique) await recogniseWords(run, name, strangers);
  const find = (column: string, value: unknown) => (value ? deleted.get(trace(table, column, value)) : undefined);
  for (const row of strangers) {
    const mark = row[unique];
    row.tableID ??= own.get(mark) ?? find(keyColumn(name), keyOf(name, row)) ?? find(unique, mark) ?? null;
  }
  return unanswered.flatMap(({ entry }) => entry ?? []);
}
