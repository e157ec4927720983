import { addReason, RESULT_UNKNOWN_TEXT } from '#core/sync/requests/syncDialogs';
import { type SyncRequest, type SyncResult, sync, type Updates } from '#core/sync/sync';
import type { SyncObject } from '#core/sync/wire/request';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { isTemporaryEntryId } from '#database/reading/temporaryEntryIds';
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

/** Says why a request came to nothing; `remark` says what that means for the user's work. */
export function showRequestError(answer: SyncResult, failure: string, remark?: string): void {
  const { outcome } = answer;
  // Of a missing network he has read already.
  if (outcome === 'done' || outcome === 'offline') return;
  void message.alert(addReason(failure, answer, remark ?? (outcome === 'unanswered' ? RESULT_UNKNOWN_TEXT : '')));
}

interface Change {
  failure: string;
  remark?: string;
  /** Runs before the action is closed, which nobody has to wait for. */
  done?(updates: Updates): unknown;
  /** Runs after any answer of the office, a refusal too. */
  onAnswered?(): unknown;
  /** A move is followed by whatever waits of the current job; this runs when that has gone. */
  onJobSent?(): unknown;
}

async function close(afterJob?: () => unknown): Promise<void> {
  const job = current.removal.rnumber;
  if ((await sync.finaliseSync()) && afterJob) await sync.sendOneJob(job, afterJob);
}

/** A request that changes objects, as one action of the user. Answers whether the office did it. */
export async function requestObjectChange(
  request: SyncRequest,
  { failure, remark, done, onAnswered, onJobSent }: Change,
) {
  const reply = await sync.sendRequest(request, 'alone');
  showRequestError(reply, failure, remark);
  if (reply.outcome === 'offline') return false;
  const [isDone, isAnswered] = [reply.outcome === 'done', reply.outcome !== 'unanswered'];
  if (isDone) await done?.(reply.updates);
  const followed = Promise.resolve(isAnswered && onAnswered?.()).catch(sync.catchSync);
  // Who has read why it was refused may try again at once.
  if (isDone) await followed;
  close(isAnswered ? onJobSent : undefined).catch(sync.catchSync);
  return isDone;
}

export const createSearchRequest = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: OBJECT_TYPES,
  showallobjs: shouldShowExtraInfo() ? 'Y' : 'N',
});

type Found = Partial<Code>;

const aboutItself = (barcode: string): SyncRequest => ({
  type: 'Barcode',
  barcode,
  barcodetype: 'Object',
  selfonly: 'Y',
});

/**
 * What the office knows under a number: `null` when that is nothing, and no answer when it can't be asked. The reply may hold
 * other codes too, which changes that waited have brought.
 */
export async function findObjectAtOffice(barcode: string, failure: string): Promise<Found | null | undefined> {
  const reply = await sync.sendRequest(aboutItself(barcode));
  showRequestError(reply, failure, '');
  if (reply.outcome !== 'done') return undefined;
  const rows = (reply.updates.Code ?? []) as Found[];
  return rows.find(({ ccode, cnumber }) => ccode && isSameCode(cnumber ?? barcode, barcode)) ?? null;
}

/** A form sends all that it shows of an object: it begins with what the office has, unless that takes too long to answer. */
export async function refreshObject(barcode: string, updatesOf = ''): Promise<void> {
  if (isOffline()) return;
  const requests = [...(barcode ? [aboutItself(barcode)] : []), ...(updatesOf ? [{ updatesOf }] : [])];
  const asked = requests.map((request) => sync.sendRequest({ ...request, receiveOnly: true, silent: true }));
  await spinner.showDuring(() => withTimeout(5000, Promise.all(asked), []));
}

/** A crate comes with all that is packed in it, and in that. By a slip of the warehouse, two may lie in each other. */
export async function fetchObjectWithContents(object: Found, around: readonly unknown[] = []): Promise<Found[]> {
  if (object.cextra !== 'Container' || around.includes(object.cnumber)) return [object];
  const { updates } = await sync.syncGet(createSearchRequest(object.cnumber!));
  const inside = ((updates.Code ?? []) as Found[]).filter(({ cpackapply }) => isSameCode(cpackapply, object.cnumber!));
  const packed = inside.map((one) => fetchObjectWithContents(one, [...around, object.cnumber]));
  return [object, ...(await Promise.all(packed)).flat()];
}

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

export const toRequestObjects = (numbers: readonly string[]): SyncObject[] =>
  numbers.map((objectnumber) => ({ objectnumber }));

/** A row as an entry of a request: its columns, without what a read or a screen has added. */
export const toRequestObject = ({ intSort, groupId, code, ...columns }: Record<string, unknown>): SyncObject =>
  columns as SyncObject;

export const currentEntryParam = (): { diary?: string } =>
  isValidKey(current.diary.ddid) && !isTemporaryEntryId(current.diary.ddid) ? { diary: current.diary.ddid } : {};

export const createCodeLocation = (clocation: string) => ({
  clocation,
  clocdate: formatItemDate(),
  clocdateISO: plainDates.toIso(),
  cloctime: plainDates.toLongTime(),
});

export function createLineLocation(rclocation: string) {
  const { clocdate, clocdateISO, cloctime } = createCodeLocation(rclocation);
  return { rclocation, rclocdate: clocdate, rclocdateISO: clocdateISO, rcloctime: cloctime };
}
