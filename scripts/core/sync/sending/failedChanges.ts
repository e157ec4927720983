import type { Change } from '#database/writing/loggedChange';
import { storage } from '#device/storage';
import { translate } from '#session/language/translation';
import type { SyncRun } from '../run/run';
import { checkDataConnection } from '../wire/connection';
import { type Operation, operations } from '../wire/request';
import { StatusError } from '../wire/web';
import { hasTypedNumber } from './typedJobs';

/*
 * A service may fail on one message and answer all others: for a text that is longer than its column, or a file that a
 * firewall stops. The second time, what it fails on counts as refused, so that all else can go. Unlike what the office has
 * refused, it may be there already: new rows go on as they went first.
 */

/** Names an entry of the change log among those of all users. */
export const changeKeyOf = ({ db }: SyncRun, { entryId }: Change): string => `${entryId} ${db.alias}`;

/** Under this name the device keeps which changes were in such a message: many an app does not live to see the second time. */
const FAILED = 'failedChanges';

export const readFailedChanges = (): Set<string> => new Set<string>(JSON.parse(storage.get(FAILED) ?? '[]'));

function hasFailed(run: SyncRun, rows: readonly Change[]): boolean {
  const failed = readFailedChanges();
  return rows.some((row) => failed.has(changeKeyOf(run, row)));
}

function note(run: SyncRun, rows: readonly Change[], how: 'add' | 'delete'): void {
  const failed = readFailedChanges();
  for (const row of rows) failed[how](changeKeyOf(run, row));
  storage.set(FAILED, JSON.stringify([...failed]));
}

export function forgetFailedChanges(run: SyncRun, rows: readonly Change[]): void {
  if (hasFailed(run, rows)) note(run, rows, 'delete');
}

/**
 * Why these changes count as refused, after an error; "" when they go on waiting. An operation could be done twice, and for
 * a new job under a typed number its user would be asked for another one.
 */
export async function recordFailedChanges(run: SyncRun, rows: readonly Change[], error: unknown): Promise<string> {
  const isOfMessage =
    error instanceof StatusError && error.status <= 500 && !operations.includes(run.kind as Operation);
  if (!isOfMessage || rows.some(hasTypedNumber)) return '';
  const isSecond = hasFailed(run, rows);
  note(run, rows, 'add');
  return isSecond && (await checkDataConnection(true))
    ? translate("The office's server answered with error %1.", error.status)
    : '';
}
