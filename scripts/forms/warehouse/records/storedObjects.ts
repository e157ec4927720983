import { database, type SaveRow } from '#database/database';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { lineColumnByCodeColumn } from './objectColumns';

type Received = SaveRow<'Code'>;

const keyOf = ({ ctype, ccode }: Received): string => `${ctype}/${String(ccode).toUpperCase()}`;

function changesFor(stored: Code, { tableID: _, ...row }: Received): Received[] {
  const cells = Object.entries(row).filter(([name, value]) => name in stored && stored[name as keyof Code] !== value);
  return stored.ccode === row.ccode && cells.length ? [{ ...Object.fromEntries(cells), tableID: stored.tableID }] : [];
}

/** Brings the device's copies of received codes up to date and answers them, in the office's order and each once. */
export async function updateStoredCopies(received: readonly Received[] = []): Promise<Code[]> {
  const val = received.flatMap(({ ccode }) => (ccode ? String(ccode).toUpperCase() : []));
  if (!val.length) return [];
  const stored = new Map<string, Code[]>();
  for (const row of await code.get([{ name: 'upper(ccode)', op: 'in', val }], 'tableID'))
    stored.set(keyOf(row), [...(stored.get(keyOf(row)) ?? []), row]);
  const pairs = received.flatMap((row) =>
    (stored.get(keyOf(row)) ?? []).map((copy) => ({ copy, changes: changesFor(copy, row) })),
  );
  const changed = pairs.flatMap(({ changes }) => changes);
  if (changed.length) await code.save(changed, { bypass: true });
  return [
    ...new Map(pairs.map(({ copy, changes }) => [copy.tableID, Object.assign({}, copy, ...changes) as Code])).values(),
  ];
}

export const LOCATION_COLUMNS = ['clocation', 'clocdate', 'clocdateISO', 'cloctime'];
export const PACKING_COLUMNS = ['cpackapply', 'cpacktype'];

/** What was entered on the jobs' lines and has yet to be sent, by their row ids. */
async function unsentColumns(): Promise<Map<number, string[]>> {
  const query = `SELECT CAST(sid AS INTEGER) AS id, group_concat(sdata) AS list FROM Sync
    WHERE stable = 'Remcost' AND sstatus = 'M' GROUP BY sid`;
  const rows = await database.qp<{ id: number; list: string }>({ query });
  return new Map(rows.map(({ id, list }) => [id, list.split(',')]));
}

/**
 * Takes over these columns, which the office has just changed. It has changed the objects' lines in their jobs as well, and
 * tells the warehouse's screens nothing of them.
 */
export async function storeChangedColumns(
  received: readonly Received[] = [],
  columns: readonly string[],
): Promise<void> {
  await updateStoredCopies(received);
  const objects = new Map(received.flatMap((row) => (row.ctype === 'Object' ? [[String(row.ccode), row]] : [])));
  const lines = await remcost.get([
    { name: 'rctype', op: 'eq', val: 'Object' },
    { name: 'inid', op: 'in', val: [...objects.keys()] },
  ]);
  const unsent = await unsentColumns();
  const rows = lines.flatMap((line) => {
    const cells = Object.entries(objects.get(line.inid) ?? {}).flatMap(([column, value]) => {
      const ofLine = columns.includes(column) && lineColumnByCodeColumn.get(column);
      return ofLine && !unsent.get(line.tableID)?.includes(ofLine) ? [[ofLine, value]] : [];
    });
    return cells.length ? { tableID: line.tableID, ...Object.fromEntries(cells) } : [];
  });
  await remcost.save(rows, { bypass: true });
}

/** Ids that no longer find a row are skipped. */
export const readObjects = async (ids: readonly number[]): Promise<Code[]> =>
  (await code.getByTids(ids)).filter((row) => row !== undefined);
