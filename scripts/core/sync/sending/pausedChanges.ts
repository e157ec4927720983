import type { Change } from '#database/writing/loggedChange';
import { events } from '#session/events';
import type { SyncRun } from '../run/run';
import { changeKeyOf, readFailedChanges } from './failedChanges';
import { groupByArea, splitIntoRecords } from './parts';

/*
 * What the office has refused rests, so that all else can go: until it is changed, until the user sends it himself, or for
 * an hour.
 */

const REST = 3_600_000;

interface Refusal {
  job: string;
  since: number;
  /** The newest change that there was. */
  newest: number;
}

/** By user and row id in the change log. */
const refused = new Map<string, Refusal>();
events.on('sessionReset', () => refused.clear());

const newestOf = (rows: readonly Change[]): number =>
  rows.reduce((newest, { entryId }) => Math.max(newest, entryId), 0);

/** When the log was read last. */
let newest = 0;

export function pauseChanges(run: SyncRun, part: readonly Change[]): void {
  for (const row of part) refused.set(changeKeyOf(run, row), { job: row.job, since: Date.now(), newest });
}

/** The user sends the changes of a job himself, or all. */
export function resumeChanges(job?: string): void {
  for (const [id, refusal] of refused) if (job === undefined || refusal.job === job) refused.delete(id);
}

/**
 * Who leaves may not come back to this device soon: what the service has failed on is tried once more. Answers whether there
 * is any.
 */
export function resumeFailedChanges(): boolean {
  return [...readFailedChanges()].filter((place) => refused.delete(place)).length > 0;
}

/** Those of the waiting changes that can go. */
export function skipPaused(run: SyncRun, rows: readonly Change[]): Change[] {
  newest = newestOf(rows);
  if (!refused.size) return [...rows];
  const asleep = new Set<Change>();
  const failed = readFailedChanges();
  for (const record of [...groupByArea(rows).values()].flatMap(splitIntoRecords)) {
    const last = newestOf(record);
    const refusalOf = (row: Change) => refused.get(changeKeyOf(run, row));
    const resting = record.filter((row) => Date.now() - (refusalOf(row)?.since ?? 0) < REST);
    // A service that fails on a row does so whatever is changed in it, and such a change means nothing without a row that is new.
    const isFailing = resting.some((row) => failed.has(changeKeyOf(run, row)));
    for (const row of isFailing ? record : resting.filter((one) => last <= refusalOf(one)!.newest)) asleep.add(row);
  }
  return rows.filter((row) => !asleep.has(row));
}
