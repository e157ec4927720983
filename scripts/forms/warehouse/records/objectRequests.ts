import { addReason, RESULT_UNKNOWN_TEXT } from '#core/sync/requests/syncDialogs';
import { type SyncRequest, type SyncResult, sync, type Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isTemporaryDiaryId } from '#database/reading/temporaryDiaryIds';
import type { ReferenceData } from '#database/rows';
import { withTimeout } from '#device/timing';
import { formatItemDate } from '#records/items/itemDates';
import { current } from '#session/current';
import { plainDates } from '#values/time/dates';
import { isValidKey } from '#values/varcheck';
import { isSameCode, OBJECT_TYPES, shouldShowExtraInfo } from './objectRecords';

export const SEARCH_OR_MOVE_FAILED = 'Error Searching Barcode. Please Try Again Later.';
export const ADD_OR_PACK_FAILED = 'Error Creating Casing. Please Try Again Later.';
export const UNPACK_FAILED = 'Error unpacking. Please Try Again Later.';
export const SAVE_FAILED = 'Error Modifying Object. Please Try Again Later.';
export const KEPT_FOR_NEXT_SYNC =
  'The office has not confirmed this. It is kept on this device and goes with the next sync.';

/**
 * Tells the user why a request to the server has failed. `failure` is the text about what wasn't done. `remark` is a
 * further sentence about what this means for their work, for example that the next sync will send the change. Without a
 * `remark`, and if there was no reply, the user reads that the server may have done it nevertheless.
 */
export function showRequestError(result: SyncResult, failure: string, remark?: string): void {
  const { outcome } = result;
  // If the device is offline, the user has been told already.
  if (outcome === 'done' || outcome === 'offline') return;
  void message.alert(addReason(failure, result, remark ?? (outcome === 'unanswered' ? RESULT_UNKNOWN_TEXT : '')));
}

interface ObjectChange {
  /** If the request fails, the user reads this text about what wasn't done. */
  failure: string;
  /** This sentence then says what the failure means, for example that the next sync will send the change. */
  remark?: string;
  /** Is called when the server has done what was requested. */
  onDone?(updates: Updates): unknown;
  /** Is called after each reply of the server, even if it has refused the request. */
  onReply?(): unknown;
  /** Is called when the pending changes of the current job have been sent, too. This happens after each move. */
  onJobSent?(): unknown;
}

/**
 * Tells the server that the user's action is finished. If `onJobSent` is given, also sends the pending changes of the
 * current job, and then calls this function.
 */
async function finishActionAndSendJob(onJobSent?: () => unknown): Promise<void> {
  const jobNumber = current.removal.rnumber;
  if ((await sync.finaliseSync()) && onJobSent) await sync.sendOneJob(jobNumber, onJobSent);
}

/**
 * Asks the server to change works of art in the warehouse: to move, pack, unpack or edit them. If this fails, the user
 * reads what wasn't done (`failure`), the reason, and what this means for their work (`remark`). Returns whether the
 * server has done it.
 *
 * The other options are functions that are called after the reply: `onDone` if the server has done it, and `onReply`
 * also if it has refused. With `onJobSent`, the pending changes of the current job are sent as well, and then this
 * function is called.
 */
export async function requestObjectChange(
  request: SyncRequest,
  { failure, remark, onDone, onReply, onJobSent }: ObjectChange,
) {
  const result = await sync.sendRequest(request, 'alone'); // without the pending changes of this device
  showRequestError(result, failure, remark);
  if (result.outcome === 'offline') return false;
  const isDone = result.outcome === 'done';
  const hasReply = result.outcome !== 'unanswered';
  if (isDone) await onDone?.(result.updates);
  const replyHandled = Promise.resolve(hasReply && onReply?.()).catch(sync.catchSync);
  // If the server has refused the request, don't wait, so that the user can try again at once.
  if (isDone) await replyHandled;
  // If the server hasn't replied, don't send the pending changes of the job now.
  finishActionAndSendJob(hasReply ? onJobSent : undefined).catch(sync.catchSync);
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

type ReceivedObject = Partial<ReferenceData>;

/** Returns the request for a single object, without its contents. */
const createObjectRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: 'Object',
  selfonly: 'Y',
});

/**
 * Asks the server for the warehouse object with this number. Returns `null` if there is no such object. If the request
 * fails, tells the user so with the text `failure`, and returns undefined.
 */
export async function findObjectOnServer(barcode: string, failure: string): Promise<ReceivedObject | null | undefined> {
  const result = await sync.sendRequest(createObjectRequest(barcode));
  showRequestError(result, failure, '');
  if (result.outcome !== 'done') return undefined;
  // The request also sends pending changes of other objects. The reply contains these objects, too.
  const receivedObjects = (result.updates.Code ?? []) as ReceivedObject[];
  const hasSoughtNumber = ({ ccode, cnumber }: ReceivedObject) => ccode && isSameCode(cnumber ?? barcode, barcode);
  return receivedObjects.find(hasSoughtNumber) ?? null;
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
 * Returns a warehouse object and, if it is a container, also its contents, including those of inner containers.
 * `outerNumbers` are the numbers of the containers around the object. If the warehouse has stored by mistake that two
 * containers are in each other, they prevent an endless search.
 */
export async function fetchObjectWithContents(
  object: ReceivedObject,
  outerNumbers: readonly unknown[] = [],
): Promise<ReceivedObject[]> {
  const { cextra: kind, cnumber: number } = object;
  if (kind !== 'Container' || outerNumbers.includes(number)) return [object];
  // Throws if the request fails.
  const { updates } = await sync.syncGet(createSearchRequest(number!));
  const receivedObjects = (updates.Code ?? []) as ReceivedObject[];
  const packedObjects = receivedObjects.filter(({ cpackapply: containerNumber }) =>
    isSameCode(containerNumber, number!),
  );
  const contents = packedObjects.map((packedObject) =>
    fetchObjectWithContents(packedObject, [...outerNumbers, number]),
  );
  return [object, ...(await Promise.all(contents)).flat()];
}

/**
 * Returns the request that moves objects to a location of the warehouse. An empty location removes them from where they
 * are. `objecttable` names the server's table with the objects.
 */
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

/** Returns objects as a request to the server names them: by their numbers. */
export const numbersForRequest = (numbers: readonly string[]): SyncObject[] =>
  numbers.map((objectnumber) => ({ objectnumber }));

/** Returns a row as a request to the server contains it: without the values that only the app uses. */
export const rowForRequest = ({ intSort, groupId, code, ...columns }: Record<string, unknown>): SyncObject =>
  columns as SyncObject;

/** Returns the current diary entry as a parameter of a request, unless the server doesn't know the entry yet. */
export const createDiaryEntryParameter = (): { diary?: string } =>
  isValidKey(current.diary.ddid) && !isTemporaryDiaryId(current.diary.ddid) ? { diary: current.diary.ddid } : {};

/** Returns the columns of a warehouse object for a new location, with the time of the move. */
export const warehouseLocationValues = (clocation: string) => ({
  clocation,
  clocdate: formatItemDate(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

/** Returns the columns of a job's item for a new location, with the time of the move. */
export function lineLocationValues(rclocation: string) {
  const { clocdate, clocdateISO, cloctime } = warehouseLocationValues(rclocation);
  return { rclocation, rclocdate: clocdate, rclocdateISO: clocdateISO, rcloctime: cloctime };
}
