import type { Change } from '#database/writing/loggedChange';
import { storage } from '#device/storage';
import { translate } from '#session/language/translation';
import type { SyncRun } from '../run/run';
import { checkDataConnection } from '../wire/connection';
import { type PageOperation, pageOperations } from '../wire/request';
import { HttpStatusError } from '../wire/web';
import { isNewJobWithTypedNumber } from './typedJobs';

/*
 * The server may crash because of a single change, for example if a text is too long for its column, while all other
 * requests succeed. After the first crash, the next run sends the changes as usual, without splitting them up. If the
 * server crashes again with any of them, the whole request counts as refused. Only then are its changes sent in smaller
 * and smaller groups (`sendInParts`), and those groups with which the server crashes stay refused.
 *
 * A change with which the server has crashed may have been stored, unlike a change that the server has really refused.
 * So new rows are still sent with the same contents as the first time.
 */

/** Returns a text that is unique among the changes of all users of this device. */
export const changeKeyOf = ({ db }: SyncRun, { changeId }: Change): string => `${changeId} ${db.alias}`;

/** The failed changes are stored, because the app may be opened too briefly for a second attempt. */
const STORAGE_KEY = 'failedChanges';

/** Returns the keys of the changes with which the server has crashed. */
export const readFailedChanges = (): Set<string> => new Set<string>(JSON.parse(storage.get(STORAGE_KEY) ?? '[]'));

const storeFailedChanges = (keys: ReadonlySet<string>): void => storage.set(STORAGE_KEY, JSON.stringify([...keys]));

function hasFailedBefore(run: SyncRun, changes: readonly Change[]): boolean {
  const failedChanges = readFailedChanges();
  return changes.some((change) => failedChanges.has(changeKeyOf(run, change)));
}

/** Call this when the server has replied to a request with these changes. */
export function forgetFailedChanges(run: SyncRun, changes: readonly Change[]): void {
  if (!hasFailedBefore(run, changes)) return;
  const failedChanges = readFailedChanges();
  for (const change of changes) failedChanges.delete(changeKeyOf(run, change));
  storeFailedChanges(failedChanges);
}

/**
 * Returns an empty text if the changes don't count as refused. Two kinds of requests never do:
 * - An operation that a page has requested, such as packing works of art into a crate. The server may have completed it
 *   in spite of the error.
 * - A new job with a number that the user has typed. Otherwise the user would be asked for another number.
 */
export async function recordFailureAndGetRefusalReason(
  run: SyncRun,
  changes: readonly Change[],
  error: unknown,
): Promise<string> {
  const isPageOperation = pageOperations.includes(run.kind as PageOperation);
  // With a status up to 500, the server may have failed to handle this request. A higher status means that the server
  // is unavailable, whatever was sent.
  const isCausedByRequest = error instanceof HttpStatusError && error.status <= 500;
  if (!isCausedByRequest || isPageOperation || changes.some(isNewJobWithTypedNumber)) return '';
  const isSecondFailure = hasFailedBefore(run, changes);
  const failedChanges = readFailedChanges();
  for (const change of changes) failedChanges.add(changeKeyOf(run, change));
  storeFailedChanges(failedChanges);
  const isServerAvailable = isSecondFailure && (await checkDataConnection(true));
  return isServerAvailable ? translate("The office's server answered with error %1.", error.status) : '';
}
