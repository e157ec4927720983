import { type Db, database } from '#database/database';
import { storage } from '#device/storage';
import { current } from '#session/current';

/*
 * Marks go by the position of their check. While a change of a job's checks waits to be sent, the device keeps what has
 * become of those that the office knows: a colleague's marks can then be told apart.
 */

export interface CheckChanges {
  /** The checks as the office knew them. */
  names: readonly string[];
  /** For each check as they are now, its place among those, from 1; 0 for one that was added here. */
  from: readonly number[];
  /** The checks that were deleted here, with the row ids of the lines that had a mark in them. */
  deleted: Readonly<Record<string, readonly number[]>>;
}

const keyOf = (job: string, names: readonly string[]): string =>
  `checks/${current.sync.username}/${job}/${names.join(',')}`;

export const unchanged = (names: readonly string[]): CheckChanges => ({
  names,
  from: names.map((_, place) => place + 1),
  deleted: {},
});

/** What was done here to the checks that now have these names, and waits to be sent. */
export async function changesOf(job: string, names: readonly string[], db?: Db): Promise<CheckChanges> {
  const kept = storage.get(keyOf(job, names));
  if (!kept) return unchanged(names);
  // A new line takes the names with its first tick, which changes no check: only whoever changes them writes them unasked.
  const query = `SELECT 1 FROM Sync WHERE stable = 'Remcost' AND sfk = ? AND sstatus = 'M'
    AND nullif(skinds, '') ->> '$.rcmarktypeall' = 'unasked' LIMIT 1`;
  const isWaiting = (await database.qp({ query, values: [job], db })).length > 0;
  return isWaiting ? JSON.parse(kept) : unchanged(names);
}

export const keepChanges = (job: string, names: readonly string[], changes: CheckChanges): void =>
  storage.set(keyOf(job, names), JSON.stringify(changes));

/** To be called before the names are written, also when they are the same: what was noted before may have been sent. */
export async function noteChange(
  job: string,
  before: readonly string[],
  now: readonly string[],
  change: (changes: CheckChanges) => CheckChanges,
): Promise<void> {
  const changes = await changesOf(job, before);
  storage.remove(keyOf(job, before));
  keepChanges(job, now, change(changes));
}
