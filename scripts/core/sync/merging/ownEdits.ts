import { database } from '#database/database';
import type { Run } from '../engine/run';
import type { Counts } from './counts';

/** The columns of a row that were changed here and wait to be sent; of those that were only counted, from where. */
export interface Edits {
  edited: ReadonlySet<string>;
  counts: Counts;
  /** Those of them that nobody has entered. */
  filled: ReadonlySet<string>;
  /** Those that were joined from several rows. */
  joined: ReadonlySet<string>;
}

const none: Edits = { edited: new Set(), counts: {}, filled: new Set(), joined: new Set() };

interface Entry {
  id: number;
  sdata: string;
  scounts: string;
}

/** The newest entry that names a column says whether it was only counted, filled in or joined. */
function add({ edited, counts, filled, joined }: Edits, { sdata, scounts }: Entry): Edits {
  const columns = sdata.split(',');
  const marks: Record<string, string[] | 'filled' | true | null> = JSON.parse(scounts || '{}');
  const marked = (before: ReadonlySet<string>, mark: 'filled' | true) =>
    new Set(
      [...before].filter((column) => !columns.includes(column)).concat(columns.filter((one) => marks[one] === mark)),
    );
  const countOf = (column: string) => (Array.isArray(marks[column]) ? marks[column] : undefined);
  return {
    edited: new Set([...edited, ...columns]),
    counts: { ...counts, ...Object.fromEntries(columns.map((column) => [column, countOf(column)])) },
    filled: marked(filled, 'filled'),
    joined: marked(joined, true),
  };
}

/** By row id. */
export async function readEdits(
  { db }: Run,
  table: string,
  ids: Iterable<number>,
  settled: readonly number[],
): Promise<ReadonlyMap<number, Edits>> {
  const entries = await database.qp<Entry>({
    query: `SELECT CAST(sid AS INTEGER) AS id, sdata, scounts FROM Sync
      WHERE stable = ? AND sstatus = 'M' AND sdata != '' AND tableID NOT IN (SELECT value FROM json_each(?))
      AND CAST(sid AS INTEGER) IN (SELECT value FROM json_each(?)) ORDER BY tableID`,
    values: [table, JSON.stringify(settled), JSON.stringify([...ids])],
    db,
  });
  const edits = new Map<number, Edits>();
  for (const entry of entries) edits.set(entry.id, add(edits.get(entry.id) ?? none, entry));
  return edits;
}
