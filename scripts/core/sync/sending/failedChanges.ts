import type { Change } from '#database/writing/loggedChange';
import { storage } from '#device/storage';
import { translate } from '#session/language/translation';
import type { SyncRun } from '../run/run';
import { checkDataConnection } from '../wire/connection';
import { type Operation, operations } from '../wire/request';
import { HttpStatusError } from '../wire/web';
import { hasTypedJobNumber } from './typedJobs';

/*
 * The web service may crash because of a single change, for example if a text is too long for its column, while all
 * other requests succeed. If that happens twice with the same change, the change counts as refused, so that the others
 * can be sent without it.
 *
 * Unlike a refused change, it may have reached the office. So new rows are still sent with the same contents as the
 * first time.
 */

/** Returns the key of a change among those of all users of this device. */
export const changeKeyOf = ({ db }: SyncRun, { changeId }: Change): string => `${changeId} ${db.alias}`;

/**
 * The device stores the keys of the changes with which a request has failed. They must not be lost when the app ends,
 * because it may be opened too briefly for a second attempt.
 */
const STORAGE_KEY = 'failedChanges';

/** Returns the keys of the changes with which a request has failed. */
export const readFailedChanges = (): Set<string> => new Set<string>(JSON.parse(storage.get(STORAGE_KEY) ?? '[]'));

function hasFailedBefore(run: SyncRun, changes: readonly Change[]): boolean {
  const failedChanges = readFailedChanges();
  return changes.some((change) => failedChanges.has(changeKeyOf(run, change)));
}

/** Adds changes to the stored ones, or deletes them. */
function updateFailedChanges(run: SyncRun, changes: readonly Change[], operation: 'add' | 'delete'): void {
  const failedChanges = readFailedChanges();
  for (const change of changes) failedChanges[operation](changeKeyOf(run, change));
  storage.set(STORAGE_KEY, JSON.stringify([...failedChanges]));
}

/** To be called when a request with these changes has succeeded. */
export function forgetFailedChanges(run: SyncRun, changes: readonly Change[]): void {
  if (hasFailedBefore(run, changes)) updateFailedChanges(run, changes, 'delete');
}

/**
 * Notes that a request with these changes has failed. Returns why they count as refused, or an empty text if they
 * should be sent again.
 *
 * Two kinds of requests never count as refused here. An operation may have been done in spite of the error, and must
 * not be repeated. And for a new job with a typed number, the user would be asked for another number.
 */
export async function recordFailedChanges(run: SyncRun, changes: readonly Change[], error: unknown): Promise<string> {
  const isCausedByRequest =
    error instanceof HttpStatusError && error.status <= 500 && !operations.includes(run.kind as Operation);
  if (!isCausedByRequest || changes.some(hasTypedJobNumber)) return '';
  const isSecondFailure = hasFailedBefore(run, changes);
  updateFailedChanges(run, changes, 'add');
  return isSecondFailure && (await checkDataConnection(true))
    ? translate("The office's server answered with error %1.", error.status)
    : '';
}
