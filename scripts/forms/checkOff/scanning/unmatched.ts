import { signal } from '@preact/signals-core';
import { sync } from '#core/sync/sync';
import { barcode } from '#core/toolkit/barcode/barcode';
import { message } from '#core/view/dialogs/message';
import { currentVisit } from '#core/view/pages/visit';
import { storage } from '#device/storage';
import { createLineFromObject } from '#forms/warehouse/records/objectEdits';
import {
  fetchObjectWithContents,
  findObjectOnServer,
  SEARCH_OR_MOVE_FAILED,
} from '#forms/warehouse/records/objectRequests';
import { diary } from '#records/diary/diary';
import { addUnmatchedScan, unmatchedScansOfDay } from '#records/diary/unmatchedScans';
import { itemNumberInLabel } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { joinWithDashes } from '#values/text/strings';
import { showNotice } from '../checking/selectItem';
import { addItems, addUnknownItem } from '../items/addItems';
import { addArtwork } from '../items/objects';
import { reloadAndUpdateTotals, reloadItems } from '../state/lines';
import { checkOffSettings, checkOffState } from '../state/screen';

/* Scanned labels that match no item of the job. */

const labelsBeingAsked = new Set<string>();

/** The label may be scanned again while the question is open. */
export async function askOncePerLabel(label: string, ask: () => Promise<unknown>): Promise<void> {
  if (labelsBeingAsked.has(label)) return;
  labelsBeingAsked.add(label);
  await ask().finally(() => labelsBeingAsked.delete(label));
}

/** For labels that can't be logged in a diary entry. */
const deviceLogKey = (): string => `erroneousScans/${current.removal.rnumber}`;

/** The page is drawn again when this number changes. */
const deviceLogChanges = signal(0);

function readDeviceLog(): string {
  void deviceLogChanges.value;
  return storage.get(deviceLogKey()) ?? '';
}

export function formatUnknownLabels(): string {
  if (checkOffSettings.shouldAskAboutUnknown()) return '';
  const day = dates.workDay();
  const scansOfToday = [readDeviceLog(), current.diary.dddebrief].flatMap((log) => unmatchedScansOfDay(log, day) || []);
  return scansOfToday.join('; ').replaceAll(day, dates.display(day));
}

const runInTurn = createQueue();

/**
 * The office follows up the labels in the debrief of the diary entry. Without a diary entry, or if the office has moved
 * the entry to another job, the label is logged on the device. The debrief is read from the database, because a sync
 * may have changed it since the entry was opened.
 */
function logUnknownLabel(label: string): Promise<void> {
  const { tableID: entryRowId, rpidnumber: jobNumber } = current.diary;
  const storageKey = deviceLogKey();
  const day = dates.workDay();
  return runInTurn(async () => {
    const [storedEntry] = entryRowId ? await diary.getByTid(entryRowId) : [];
    const isEntryOfJob = storedEntry?.rpidnumber === jobNumber;
    if (!isEntryOfJob) {
      storage.set(storageKey, addUnmatchedScan(storage.get(storageKey) ?? '', day, label));
      deviceLogChanges.value++;
      return;
    }
    const newDebrief = addUnmatchedScan(storedEntry.dddebrief, day, label);
    if (newDebrief !== storedEntry.dddebrief) await diary.save({ tableID: entryRowId, dddebrief: newDebrief });
    if (current.diary.tableID === entryRowId) current.diary = { ...current.diary, dddebrief: newDebrief };
  });
}

/** The notice has a button "Undo", because the page has no other way to undo the scan of a wrong object. */
function showAddedNotice(addedIds: readonly number[], objectName: string): void {
  const undo = async () => {
    await Promise.all(addedIds.map((id) => remcost.del(id)));
    showNotice(translate('Add of %1 Undone', objectName));
    await reloadAndUpdateTotals();
  };
  if (addedIds.length) showNotice(translate('Taken into this job: %1', objectName), { text: 'Undo', run: undo });
}

async function addScannedObject(label: string): Promise<void> {
  const object = await findObjectOnServer(label, SEARCH_OR_MOVE_FAILED);
  const hasFailed = object === undefined;
  if (hasFailed) return;
  const isInWarehouse = object !== null;
  if (!isInWarehouse) return addArtwork(label);
  const objectWithContents = await fetchObjectWithContents(object);
  const jobNumber = current.removal.rnumber;
  // Download the updates of the job first, because a colleague may have added the same object in the meantime.
  await sync.syncGet({ rpidnumber: jobNumber });
  const objectsInJob = await remcost.get({ rp: jobNumber, type: 'Object' });
  const codesInJob = new Set(objectsInJob.map(({ inid: objectCode }) => objectCode));
  const missingObjects = objectWithContents.filter(({ ccode: objectCode }) => !codesInJob.has(objectCode!));
  const addedIds: number[] = [];
  for (const missingObject of missingObjects) addedIds.push(...(await addItems([createLineFromObject(missingObject)])));
  await sync.sendOneJob(jobNumber, reloadItems);
  showAddedNotice(addedIds, joinWithDashes(object.cnumber, object.cdesc));
}

async function addItemForLabel(label: string): Promise<unknown> {
  if (checkOffState.isFineArt && checkOffSettings.hasCheckPerDiaryEntry()) return addScannedObject(label);
  const itemNumber = checkOffSettings.hasBarcodeLabels() ? undefined : itemNumberInLabel(label);
  await addUnknownItem(itemNumber ? { rcno: itemNumber } : { rcbarcode: label });
  return message.alert('Item has been created for tracking purposes.', { title: 'Item Not Present' });
}

/**
 * If an item of another job has this barcode, the question has a warning colour and names that item, because it
 * probably belongs to another customer.
 */
async function askToAddItem(label: string): Promise<unknown> {
  const visit = currentVisit();
  const [itemOfOtherJob] = await remcost.get(
    { estAct: 'A', conditions: [{ name: 'upper(rcbarcode)', op: 'eq', val: label.toUpperCase() }] },
    { fields: ['rpidnumber', 'rcdesc'], limit: 1 },
  );
  const answer = await visit.throwIfEnded(
    message.confirm('Item with scanned barcode: %1 does not exist in Current inventory', {
      title: 'Proceed?',
      buttons: ['Create as New Item', 'Do not Check off Item'],
      params: label,
      danger: !!itemOfOtherJob,
      subject: itemOfOtherJob && `${itemOfOtherJob.rpidnumber}: ${translate(itemOfOtherJob.rcdesc)}`,
    }),
  );
  return answer === 1 && addItemForLabel(label);
}

export async function handleUnmatchedScan(label: string): Promise<void> {
  if (labelsBeingAsked.has(label)) return;
  barcode.beep();
  if (!checkOffSettings.shouldAskAboutUnknown()) return logUnknownLabel(label);
  await askOncePerLabel(label, () => askToAddItem(label));
}
