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
 * Shows nothing after a success. `failure` says what wasn't done, and `remark` what this means for the user's work. If
 * there was no reply, the default `remark` is that the server may have done it nevertheless.
 */
export function showRequestError(result: SyncResult, failure: string, remark?: string): void {
  const { outcome } = result;
  // If the device is offline, the user has been told already.
  if (outcome === 'done' || outcome === 'offline') return;
  void message.alert(addReason(failure, result, remark ?? (outcome === 'unanswered' ? RESULT_UNKNOWN_TEXT : '')));
}

/** `showRequestError` explains `failure` and `remark`. */
interface ObjectChange {
  failure: string;
  remark?: string;
  onDone?(updates: Updates): unknown;
  /** Also called if the server has refused the request. */
  onReply?(): unknown;
  /** If this is given, the pending changes of the current job are sent as well, before it is called. */
  onJobSent?(): unknown;
}

async function finishActionAndSendJob(onJobSent?: () => unknown): Promise<void> {
  const jobNumber = current.removal.rnumber;
  if ((await sync.finaliseSync()) && onJobSent) await sync.sendOneJob(jobNumber, onJobSent);
}

/** Returns whether the server has done what was requested. Otherwise, the user reads why. */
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
  finishActionAndSendJob(hasReply ? onJobSent : undefined).catch(sync.catchSync);
  return isDone;
}

/** Finds an object, a container or a location, with everything that is in it. */
export const createSearchRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: OBJECT_TYPES,
  showallobjs: shouldShowExtraInfo() ? 'Y' : 'N',
});

type ReceivedObject = Partial<ReferenceData>;

const createObjectRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: 'Object',
  selfonly: 'Y',
});

/**
 * Returns `null` if there is no such object, and undefined if the request has failed. Then the user reads `failure`.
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
 * Call this before a form opens, because the form sends all its fields back. `updatesOf` is a job that is updated, too.
 * After 5 seconds without a reply, the form opens with the data on this device.
 */
export async function refreshObject(barcode: string, updatesOf = ''): Promise<void> {
  if (isOffline()) return;
  const requests = [...(barcode ? [createObjectRequest(barcode)] : []), ...(updatesOf ? [{ updatesOf }] : [])];
  const replies = requests.map((request) => sync.sendRequest({ ...request, receiveOnly: true, silent: true }));
  await spinner.showDuring(() => withTimeout(5000, Promise.all(replies), []));
}

/**
 * Also returns the contents of inner containers. Throws if a request fails. `outerNumbers` prevents an endless search
 * if the warehouse has stored by mistake that two containers are in each other.
 */
export async function fetchObjectWithContents(
  object: ReceivedObject,
  outerNumbers: readonly unknown[] = [],
): Promise<ReceivedObject[]> {
  const { cextra: kind, cnumber: number } = object;
  if (kind !== 'Container' || outerNumbers.includes(number)) return [object];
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

/** An empty location removes the objects from where they are. `objecttable` is the server's table with the objects. */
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

export const numbersForRequest = (numbers: readonly string[]): SyncObject[] =>
  numbers.map((objectnumber) => ({ objectnumber }));

/** Leaves out the values that only the app uses. */
export const rowForRequest = ({ intSort, groupId, code, ...columns }: Record<string, unknown>): SyncObject =>
  columns as SyncObject;

export const createDiaryEntryParameter = (): { diary?: string } =>
  isValidKey(current.diary.ddid) && !isTemporaryDiaryId(current.diary.ddid) ? { diary: current.diary.ddid } : {};

export const warehouseLocationValues = (clocation: string) => ({
  clocation,
  clocdate: formatItemDate(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

export function lineLocationValues(rclocation: string) {
  const { clocdate, clocdateISO, cloctime } = warehouseLocationValues(rclocation);
  return { rclocation, rclocdate: clocdate, rclocdateISO: clocdateISO, rcloctime: cloctime };
}
