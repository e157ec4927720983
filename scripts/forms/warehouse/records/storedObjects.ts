import type { SaveRow } from '#database/database';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';

type Received = SaveRow<'Code'>;

const keyOf = ({ ctype, ccode }: Received): string => `${ctype}/${String(ccode).toUpperCase()}`;

function newsFor(stored: Code, { tableID: _, ...row }: Received): Received[] {
  const news = Object.entries(row).filter(([name, value]) => name in stored && stored[name as keyof Code] !== value);
  return stored.ccode === row.ccode && news.length ? [{ ...Object.fromEntries(news), tableID: stored.tableID }] : [];
}

/** Brings the device's copies of received codes up to date and answers them, in the office's order and each once. */
export async function storedCopies(received: readonly Received[] = []): Promise<Code[]> {
  const val = received.flatMap(({ ccode }) => (ccode ? String(ccode).toUpperCase() : []));
  if (!val.length) return [];
  const stored = new Map<string, Code[]>();
  for (const row of await code.get([{ name: 'upper(ccode)', op: 'in', val }], 'tableID'))
    stored.set(keyOf(row), [...(stored.get(keyOf(row)) ?? []), row]);
  const pairs = received.flatMap((row) =>
    (stored.get(keyOf(row)) ?? []).map((copy) => ({ copy, news: newsFor(copy, row) })),
  );
  const changed = pairs.flatMap(({ news }) => news);
  if (changed.length) await code.save(changed, { bypass: true });
  return [...new Map(pairs.map(({ copy, news }) => [copy.tableID, Object.assign({}, copy, ...news) as Code])).values()];
}

/** Ids that no longer find a row are skipped. */
export const readObjects = async (ids: readonly number[]): Promise<Code[]> =>
  (await code.getByTids(ids)).filter((row) => row !== undefined);
