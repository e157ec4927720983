/*
 * Collects scanned object numbers in a list and sends them to the server in one request, which
 * moves them to a chosen location or pallet. The list is mirrored in the device's storage by
 * number only, so it can be restored later, but without statuses or target. Choosing a target sets
 * the header and blanks old statuses; `moveScannedObjects` then asks, sends and hands the reply to
 * `storeAndReportMove`, which marks the rows and offers to remove them. Nothing is sent until
 * there are both a target and at least one row.
 */
import { sync, type Updates } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { location } from '#core/toolkit/lookup/location';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { storage } from '#device/storage';
import { createState, currentUserKey } from '#session/current';
import { translate } from '#session/language/translation';
import { hasSealsAndPallets } from '../records/objectRecords';
import { numbersForRequest, SEARCH_OR_MOVE_FAILED, showRequestError } from '../records/objectRequests';
import { storeChangesInWarehouseAndJobs } from '../records/storedObjects';
import { countMoved, locationTarget, type MoveTarget, palletTarget, TO_LOCATE_HEADER } from './targets';

export interface ScannedObject {
  /** The scanned number, or a client's own reference, which several objects can share. */
  objectnumber: string;
  /** What the last request has done with the object, for example " - Located". */
  objectstatus: string;
}

const MOVE_UNCONFIRMED =
  'The office did not answer. It is not known whether the objects were moved. Your list is still here: it is safe to send it again.';

/**
 * The number is the key, so no two rows may have the same one. `addObjectToMove` refuses
 * duplicates for this reason.
 */
const scannedObjects = new DataSource<ScannedObject>({ key: ({ objectnumber }) => objectnumber });
const state = createState({ text: '', header: '', target: undefined as MoveTarget | undefined });

/**
 * Built anew at each call, because the current user can change while this module stays loaded.
 */
const getStorageKey = () => `objectsToLocate ${currentUserKey()}`;

/** Scanning a warehouse may take an hour, and the battery may run out. */
const storeList = (): void =>
  storage.set(getStorageKey(), JSON.stringify(scannedObjects.rows.map(({ objectnumber }) => objectnumber)));

function restoreList(): void {
  const numbers: string[] = JSON.parse(storage.get(getStorageKey()) ?? '[]');
  // Rows in memory win over stored ones, because they may have statuses, which storage lacks.
  if (scannedObjects.rows.length || !numbers.length) return;
  scannedObjects.set(numbers.map((objectnumber) => ({ objectnumber, objectstatus: '' })));
  showCount();
}

/**
 * Counts the rows at the moment of the call, so call it after the list has changed, not before.
 */
function showCount(header = TO_LOCATE_HEADER): void {
  state.header = translate(header, scannedObjects.rows.length);
}

function addObjectToMove(objectnumber = state.text): void {
  // Blank the field before the checks, so that a refused duplicate doesn't remain in front of the
  // next number.
  state.text = '';
  if (!objectnumber) return;
  // Don't wait until the user has closed the message, because the scanner may already send the next code.
  if (scannedObjects.rows.some((row) => row.objectnumber === objectnumber))
    return void message.alert('%1 Already In List', { params: objectnumber });
  const row = { objectnumber, objectstatus: '' };
  scannedObjects.upsert(row);
  scannedObjects.scrollToRow(row);
  storeList();
  showCount();
}

function removeFromList(row: ScannedObject): void {
  scannedObjects.remove(row);
  storeList();
  showCount();
}

async function clearList(): Promise<void> {
  const question = 'Are you sure you want to clear the Object List?';
  if (!(await message.askYesNo(question, { title: 'Delete Item', danger: true }))) return;
  scannedObjects.set([]);
  storeList();
  state.header = '';
}

/**
 * The target is kept even while the list is empty, so the user can choose it before or after
 * scanning.
 */
function setTarget(target: MoveTarget): void {
  state.target = target;
  if (!scannedObjects.rows.length) return;
  // The statuses told of a move to the previous target, and would be misleading beside the new
  // one.
  scannedObjects.set(scannedObjects.rows.map((row) => ({ ...row, objectstatus: '' })));
  showCount(target.header);
}

async function chooseLocation(): Promise<void> {
  const selectedLocation = await location.locate();
  if (selectedLocation) setTarget(locationTarget(selectedLocation));
}

async function enterPallet(): Promise<void> {
  const values = [{ text: 'Airline Pallet', value: 'pallet' } as const];
  const answer = await dynamicModal.open<{ pallet: string }>({ title: 'Set Pallet', item: {}, values });
  // Without an answer, the previous target stays. A blank name is an answer too: `palletTarget`
  // turns it into "N/A", which takes the objects off their pallet.
  if (answer) setTarget(palletTarget(answer.row.pallet ?? ''));
}

/** Objects that were scanned while the request was running get no status, and stay in the list. */
async function storeAndReportMove(
  sentObjects: readonly ScannedObject[],
  { Code: returnedObjects = [] }: Updates,
  target: MoveTarget,
): Promise<void> {
  const sentNumbers = sentObjects.map(({ objectnumber }) => objectnumber);
  const movedCounts = countMoved(sentNumbers, returnedObjects, target);
  // `countMoved` keeps the order of the numbers, so an index fits both arrays. For 1A, WM and 4A
  // with the counts 1, 2 and 0, the set has 1A and WM: the header reports 2 moved numbers, and the
  // question below 3 moved objects.
  const movedNumbers = new Set(sentNumbers.filter((_, index) => movedCounts[index]));
  const addStatus = (row: ScannedObject) => ({
    ...row,
    objectstatus: movedNumbers.has(row.objectnumber) ? target.status : '',
  });
  // Goes through the current rows instead of `sentObjects`, or else numbers scanned in the
  // meantime would be lost.
  if (returnedObjects.length) scannedObjects.set(scannedObjects.rows.map(addStatus));
  state.header = translate(target.total, [movedNumbers.size, sentObjects.length, target.name]);
  // Comes before the question, so that the local copies are updated whatever the user answers.
  await storeChangesInWarehouseAndJobs(returnedObjects, target.changedColumns);
  const totalMoved = movedCounts.reduce((sum, count) => sum + count, 0);
  const report = translate(target.report, [totalMoved, sentObjects.length]);
  const question = `${report}\n\n${translate('Do you wish to clear the objects list?')}`;
  if (!(await message.askYesNo(question, { title: 'Clear List?' }))) return;
  // Removes all the sent rows, also those that were not moved. They are the rows from before the
  // statuses were added, so they have to be matched by key, not by identity.
  scannedObjects.remove(...sentObjects);
  storeList();
}

async function moveScannedObjects(): Promise<void> {
  // Read once, so that the question, the request and the report are about the same target, even if
  // the user chooses another one meanwhile.
  const { target } = state;
  const sentObjects = scannedObjects.rows;
  if (!target) return void message.alert('No Location Set');
  if (!sentObjects.length) return void message.alert('Nothing To Locate');
  // The question has no %1 and %2, only the name of the target as %3.
  if (!(await message.askYesNo(target.question, { title: 'Proceed?', params: ['', '', target.name] }))) return;
  const numbers = sentObjects.map(({ objectnumber }) => objectnumber);
  const result = await sync.sendRequest(target.createSyncRequest(numbersForRequest(numbers)));
  // Only an unanswered request leaves it open whether the server has moved anything, so only then
  // is this explained. Whatever the error, the list stays as it is.
  showRequestError(result, SEARCH_OR_MOVE_FAILED, result.outcome === 'unanswered' ? MOVE_UNCONFIRMED : '');
  if (result.outcome === 'done') await storeAndReportMove(sentObjects, result.updates, target);
}

const commands: Command[] = [
  { text: 'Set Location', icon: 'extraLocation', run: chooseLocation },
  { text: 'Set Airline Pallet', icon: 'extraAirplane', visible: hasSealsAndPallets, run: enterPallet },
  { text: 'Clear List', icon: 'trash', run: clearList },
];

/** The list and the target stay when the user leaves the page. */
export const locateObjectForm = {
  state,
  scannedObjects,
  commands,
  add: addObjectToMove,
  remove: removeFromList,
  locate: moveScannedObjects,
  show({ visit }: PageEvent): void {
    // Restore before enabling the scanner. A number added earlier would make `restoreList` skip
    // the stored ones, and `storeList` would then overwrite them.
    restoreList();
    barcode.enable(visit, { scan: addObjectToMove, canScanDuringQuestions: true });
  },
  // Empties only the memory. The stored numbers remain, and `show` brings them back for the same
  // user.
  reset(): void {
    scannedObjects.clear();
    Object.assign(state, { text: '', header: '', target: undefined });
  },
};
