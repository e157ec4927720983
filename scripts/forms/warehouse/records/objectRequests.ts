import { addReason, RESULT_UNKNOWN_TEXT } from '#core/sync/requests/syncDialogs';
import { type SyncRequest, type SyncResult, sync, type Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { Code } from '#database/rows';
import { withTimeout } from '#device/timing';
import { formatItemDate } from '#records/items/itemDates';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { isValidKey } from '#values/varcheck';
import { isSameCode, OBJECT_TYPES, shouldShowExtraInfo } from './objectRecords';

export const SEARCH_FAILED = 'Error Searching Barcode. Please Try Again Later.';
export const CASING_FAILED = 'Error Creating Casing. Please Try Again Later.';
export const UNPACK_FAILED = 'Error unpacking. Please Try Again Later.';
export const SAVE_FAILED = 'Error Modifying Object. Please Try Again Later.';
export const KEPT_FOR_NEXT_SYNC =
  'The office has not confirmed this. It is kept on this device and goes with the next sync.';

/**
 * Tells the user why a request has failed. `failure` says what wasn't done. `remark` says what this means for their
 * work. By default, it says that the office may have done it nevertheless, if there was no reply.
 */
export function showRequestError(result: SyncResult, failure: string, remark?: string): void {
  const { outcome } = result;
  // If the device is offline, the user has been told already.
  if (outcome === 'done' || outcome === 'offline') return;
  void message.alert(addReason(failure, result, remark ?? (outcome === 'unanswered' ? RESULT_UNKNOWN_TEXT : '')));
}

interface ObjectChange {
  failure: string;
  remark?: string;
  /** Is called when the office has done what was requested. */
  done?(updates: Updates): unknown;
  /** Is called after each reply of the office, even if it has refused the request. */
  onAnswered?(): unknown;
  /** Is called when the pending changes of the current job have been sent, too. This happens after each move. */
  onJobSent?(): unknown;
}

/** Tells the office that the user's action is finished. If `onJobSent` is given, also sends the current job. */
async function finishAction(onJobSent?: () => unknown): Promise<void> {
  const job = current.removal.rnumber;
  if ((await sync.finaliseSync()) && onJobSent) await sync.sendOneJob(job, onJobSent);
}

/**
 * Sends a request that changes objects: moves, packs, unpacks or edits them. Tells the user if it fails. Returns
 * whether the office has done it.
 */
export async function requestObjectChange(
  request: SyncRequest,
  { failure, remark, done, onAnswered, onJobSent }: ObjectChange,
) {
  const result = await sync.sendRequest(request, 'alone');
  showRequestError(result, failure, remark);
  if (result.outcome === 'offline') return false;
  const isDone = result.outcome === 'done';
  const isAnswered = result.outcome !== 'unanswered';
  if (isDone) await done?.(result.updates);
  const answerHandled = Promise.resolve(isAnswered && onAnswered?.()).catch(sync.catchSync);
  // After a refusal, don't wait for this, so that the user can try again at once.
  if (isDone) await answerHandled;
  finishAction(isAnswered ? onJobSent : undefined).catch(sync.catchSync);
  return isDone;
}

/**
 * Returns the request that searches the warehouse for a number: an object with its contents, a container or a location.
 */
export const createSearchRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: OBJECT_TYPES,
  showallobjs: shouldShowExtraInfo() ? 'Y' : 'N',
});

type ReceivedObject = Partial<Code>;

/** Returns the request for a single object, without its contents. */
const createObjectRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: 'Object',
  selfonly: 'Y',
});

/**
 * Asks the office for the object with this number. Returns `null` if there is no such object, and undefined if the
 * office couldn't be asked. In this case, the user is told.
 */
export async function findObjectOnServer(barcode: string, failure: string): Promise<ReceivedObject | null | undefined> {
  const result = await sync.sendRequest(createObjectRequest(barcode));
  showRequestError(result, failure, '');
  if (result.outcome !== 'done') return undefined;
  // Pending changes are sent with the request. The reply then contains the changed codes as well.
  const rows = (result.updates.Code ?? []) as ReceivedObject[];
  return rows.find(({ ccode, cnumber }) => ccode && isSameCode(cnumber ?? barcode, barcode)) ?? null;
}

/**
 * Fetches the latest data of an object and of a job (`updatesOf`) before a form opens, because the form sends all its
 * fields back. After 5 seconds without a reply, the form opens with the data on this device.
 */
export async function refreshObject(barcode: string, updatesOf = ''): Promise<void> {
  if (isOffline()) return;
  const requests = [...(barcode ? [createObjectRequest(barcode)] : []), ...(updatesOf ? [{ updatesOf }] : [])];
  const replies = requests.map((request) => sync.sendRequest({ ...request, receiveOnly: true, silent: true }));
  await spinner.showDuring(() => withTimeout(5000, Promise.all(replies), []));
}

/**
 * Returns an object and, if it is a container, everything that is packed in it, also in containers inside.
 * `outerNumbers` are the containers around it. They stop the search if the warehouse has packed two containers into
 * each other by mistake.
 */
export async function fetchObjectWithContents(
  object: ReceivedObject,
  outerNumbers: readonly unknown[] = [],
): Promise<ReceivedObject[]> {
  if (object.cextra !== 'Container' || outerNumbers.includes(object.cnumber)) return [object];
  const { updates } = await sync.syncGet(createSearchRequest(object.cnumber!));
  const receivedObjects = (updates.Code ?? []) as ReceivedObject[];
  const packedObjects = receivedObjects.filter(({ cpackapply }) => isSameCode(cpackapply, object.cnumber!));
  const contents = packedObjects.map((packedObject) =>
    fetchObjectWithContents(packedObject, [...outerNumbers, object.cnumber]),
  );
  return [object, ...(await Promise.all(contents)).flat()];
}

/** Returns the request that moves objects to a location. An empty one removes them from their locations. */
export const createMoveRequest = (
  objects: readonly SyncObject[],
  location: string,
  objecttable?: string,
): SyncRequest => ({
  type: 'SetLocations',
  objects,
  location,
  objecttable,
  objecttype: 'object',
});

/** Names objects by their numbers in a request. */
export const toRequestObjects = (numbers: readonly string[]): SyncObject[] =>
  numbers.map((objectnumber) => ({ objectnumber }));

/** Converts a row for a request, without the values that aren't columns of the office. */
export const toRequestObject = ({ intSort, groupId, code, ...columns }: Record<string, unknown>): SyncObject =>
  columns as SyncObject;

/** Returns the current diary entry as a parameter of a request, unless the office doesn't know the entry yet. */
export const createDiaryEntryParameter = (): { diary?: string } =>
  isValidKey(current.diary.ddid) && !isTemporaryDiaryId(current.diary.ddid) ? { diary: current.diary.ddid } : {};

/** Returns the columns of a warehouse object for a new location, with the time of the move. */
export const warehouseLocationValues = (clocation: string) => ({
  clocation,
  clocdate: formatItemDate(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

/** Returns the columns of a job's line for a new location, with the time of the move. */
export function lineLocationValues(rclocation: string) {
  const { clocdate, clocdateISO, cloctime } = warehouseLocationValues(rclocation);
  return { rclocation, rclocdate: clocdate, rclocdateISO: clocdateISO, rcloctime: cloctime };
}
