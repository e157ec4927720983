import { barcode, type ScanReceiver } from '#core/toolkit/barcode/barcode';
import { isCameraEnabled } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { PageVisit } from '#core/view/pages/visit';
import { addItemToDiaryEntry } from '#records/items/appointmentsOfLine';
import { isSameLabel, itemNumberInLabel, labelOf, scanWithoutJobNumber } from '#records/items/labels';
import { isUnknown, SCANNED_OBJECT } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { current } from '#session/current';
import { events } from '#session/events';
import { addFirstCheck, needsFirstCheck } from '../checking/checks';
import { checkGroup, ensureItemsExist, itemsInContainer, selectItem } from '../checking/selectItem';
import { checkOffData, checkResultOf, isChecked } from '../state/checkResults';
import { hasSelectedDestination } from '../state/counts';
import type { CheckOffItem } from '../state/line';
import { reloadItems } from '../state/lines';
import { checkOffSettings, checkOffState, currentDiaryEntryId } from '../state/screen';
import { askOncePerLabel, handleUnmatchedScan } from './unmatched';

/**
 * The most reliable test comes first. `label` is the whole text, such as "1234-0050". `itemPart` is the part after the
 * job number, "0050", or undefined if the label names another job.
 */
function createLabelTests(label: string, itemPart?: string): ((item: CheckOffItem) => boolean)[] {
  // If the labels of this company are item numbers, "0050" is the item with the number 50.
  const itemNumber = checkOffSettings.hasBarcodeLabels() ? undefined : itemNumberInLabel(itemPart ?? '');
  return [
    ({ rcbarcode: barcode }) => label !== itemPart && isSameLabel(barcode, label),
    (item) => item.rcno === itemNumber && !isUnknown(item),
    ({ rcbarcode: barcode }) => isSameLabel(barcode, itemPart),
    // Last, because this also finds the placeholders that were added for unknown labels.
    (item) => item.rcno === itemNumber || isSameLabel(labelOf(item), itemPart),
  ];
}

/**
 * The lower the penalties, the more likely the scanned label means this item. The most important penalty comes first.
 * Several items can have the same number, because each destination may count from 1, or two phones have used the same
 * number.
 */
const penaltiesOf = (item: CheckOffItem): number[] => [
  Number(isVoided(item)),
  Number(isUnknown(item)),
  Number(!hasSelectedDestination(item)),
  Number(!checkResultOf.value(item)), // doesn't belong to the current check
  Number(isChecked(item)),
  Number.parseInt(item.rcno, 10) || 0,
];

function compareLikelihood(a: CheckOffItem, b: CheckOffItem): number {
  const penaltiesOfB = penaltiesOf(b);
  // The first penalty that differs decides.
  return penaltiesOf(a).reduce((difference, penalty, index) => difference || penalty - penaltiesOfB[index]!, 0);
}

function readItemsWithLabel(label: string, itemPart = label): Promise<CheckOffItem[]> {
  const alternatives = [
    { name: 'upper(rcbarcode)', op: 'in', val: [label, itemPart].map((text) => text.toUpperCase()) },
    { name: 'rcno', op: 'in', val: [itemPart, itemNumberInLabel(itemPart) ?? itemPart] },
  ] as const;
  const labelConditions = alternatives.map((condition) => [condition]);
  return remcost.get({ rp: current.removal.rnumber, estAct: 'A', conditions: [labelConditions] });
}

/**
 * Looks for the item on the page, and then in the rest of the job. A work of art that was planned for another diary
 * entry is added to the current one, because the crew has just scanned it there.
 */
async function findItemAndAddToDiaryEntry(label: string, itemPart?: string): Promise<CheckOffItem | undefined> {
  const labelTests = createLabelTests(label, itemPart);
  const findIn = (items: readonly CheckOffItem[]) => {
    const likeliestMatches = labelTests.map((matches) => items.filter(matches).sort(compareLikelihood)[0]);
    return likeliestMatches.find((item) => item !== undefined);
  };
  const itemOnPage = findIn(checkOffData.items);
  if (itemOnPage) return itemOnPage;
  const otherItem = findIn(await readItemsWithLabel(label, itemPart));
  if (!otherItem || !checkOffState.isFineArt || !currentDiaryEntryId()) return otherItem;
  await addItemToDiaryEntry(otherItem, currentDiaryEntryId());
  await reloadItems();
  return findIn(checkOffData.items) ?? otherItem;
}

/** The server has given the work of art another number, so the label is only part of its description. */
const findArtworkAddedFor = (label: string): CheckOffItem | undefined =>
  checkOffData.items.find(({ rcdesc: description }) =>
    [label, SCANNED_OBJECT].every((part) => description.toLowerCase().includes(part.toLowerCase())),
  );

function handleLabelWithoutItem(label: string): Promise<unknown> {
  const addedObject = findArtworkAddedFor(label);
  if (!addedObject) return handleUnmatchedScan(label);
  const params = [addedObject.rcbarcode, label];
  return message.alert("Object %1 has already been added with the scan of '%2'", { params });
}

/** The label of a container has a "P", such as "P12". */
const isLabelOfFilledContainer = (label: string): boolean =>
  checkOffSettings.isCheckedByContainer() &&
  checkOffSettings.hasBarcodeLabels() &&
  /p/i.test(label) &&
  itemsInContainer(label).length > 0;

/**
 * An item with the same label takes precedence, unless it is a placeholder that was added for the label before the
 * container was synchronised to this device.
 */
function findContainer(label: string, line?: CheckOffItem): string | undefined {
  const container = label.toUpperCase();
  return (!line || isUnknown(line)) && isLabelOfFilledContainer(container) ? container : undefined;
}

function tickScanned(label: string, line?: CheckOffItem): Promise<unknown> {
  const container = findContainer(label, line);
  if (container) return askOncePerLabel(label, () => checkGroup(container, true));
  return line ? selectItem(line, true) : handleLabelWithoutItem(label);
}

/** If the same label is scanned twice in a row, the same item is meant, and not the next one with the same number. */
let lastScan = { key: '', itemId: 0 };

/**
 * Resolves as soon as the item is found, so that the next scan doesn't have to wait until the tick is saved or a
 * question is answered.
 */
async function scanBarcode(scannedText: string, visit: PageVisit): Promise<void> {
  // The part is empty if the label names no item, as in "1234-".
  const itemPart = scanWithoutJobNumber(scannedText, current.removal.rnumber);
  if (itemPart === '') return;
  const scanKey = `${scannedText}/${checkOffState.selectedDestination}`;
  const isRepeatedScan = scanKey === lastScan.key;
  const lastItem = checkOffData.items.find(({ tableID }) => isRepeatedScan && tableID === lastScan.itemId);
  // Some scanners add a backtick.
  const item =
    lastItem ?? (await visit.throwIfEnded(findItemAndAddToDiaryEntry(scannedText.replace('`', ''), itemPart)));
  lastScan = { key: scanKey, itemId: item?.tableID ?? 0 };
  const isLabelOfOtherJob = itemPart === undefined;
  if (!item && isLabelOfOtherJob) {
    const text = 'Item is not assigned to this job. Please double-check your item.';
    return events.emit('notice', { title: 'Barcode Failed', text });
  }
  if (item && isVoided(item)) {
    const text = 'This item is voided. It can not be checked off.';
    return events.emit('notice', { title: 'Item Voided', text });
  }
  void attempt('Barcode', async () => {
    await visit.throwIfEnded(tickScanned(itemPart ?? scannedText, item));
    // The camera closes after each label, so open it for the next one.
    if (isCameraEnabled()) barcode.setStatus(true);
  });
}

/** `opening` resolves when the items are loaded. Labels that are scanned earlier are looked up then. */
export const createScanReceiver = (visit: PageVisit, opening: Promise<unknown>): ScanReceiver => ({
  scan: (scannedText) => opening.then(() => scanBarcode(scannedText, visit)),
  shouldFinishBeforeLeaving: true,
  canScanDuringQuestions: true,
  init(fadeButton) {
    if (!ensureItemsExist()) return false;
    if (!needsFirstCheck()) return true;
    fadeButton();
    void attempt('Add Check', addFirstCheck);
    return false;
  },
});
