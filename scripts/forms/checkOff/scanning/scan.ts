import { barcode, type ScanReceiver } from '#core/toolkit/barcode/barcode';
import { isCameraEnabled } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { PageVisit } from '#core/view/pages/visit';
import { addLineToAppointment } from '#records/items/appointmentsOfLine';
import { isSameLabel, itemNumberInLabel, labelOf, scanWithoutJobNumber } from '#records/items/labels';
import { isUnknown, SCANNED_OBJECT } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { current } from '#session/current';
import { events } from '#session/events';
import { addFirstCheck, needsFirstCheck } from '../checking/checks';
import { checkGroup, linesInContainer, requireItems, selectItem } from '../checking/selectItem';
import { checkOffData, checkResultOf, isChecked } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { reloadLines } from '../state/lines';
import { checkOffSettings, checkOffState, currentDiaryEntryId } from '../state/screen';
import { askOncePerLabel, handleUnmatchedScan } from './unmatched';

/**
 * Returns the tests by which a scanned label can match a line, the most certain one first. `label` is the whole text,
 * such as "1234-0050". `code` is the part after the job number, "0050", or undefined if the label names another job.
 */
function createLabelTests(label: string, code?: string): ((line: CheckOffLine) => boolean)[] {
  // If the labels of this company are item numbers, "0050" is the item with the number 50.
  const itemNumber = checkOffSettings.hasBarcodeLabels() ? undefined : itemNumberInLabel(code ?? '');
  return [
    (line) => label !== code && isSameLabel(line.rcbarcode, label),
    (line) => line.rcno === itemNumber && !isUnknown(line),
    (line) => isSameLabel(line.rcbarcode, code),
    // Last, because it also finds the items that were added for an unknown label.
    (line) => line.rcno === itemNumber || isSameLabel(labelOf(line), code),
  ];
}

/**
 * Returns the reasons against a line if several lines match a scanned label, the most important one first. A higher
 * number is worse. Several items can have the same number, because each destination may count from 1, or because two
 * phones have given the same number.
 */
const reasonsAgainst = (line: CheckOffLine): number[] => [
  Number(isVoided(line)),
  Number(isUnknown(line)),
  Number(checkOffState.selectedDestination !== undefined && line.rcto !== checkOffState.selectedDestination),
  Number(!checkResultOf.value(line)),
  Number(isChecked(line)),
  Number.parseInt(line.rcno, 10) || 0,
];

/** Compares two lines for sorting, so that the most likely one comes first. The first difference decides. */
function compareLikelihood(a: CheckOffLine, b: CheckOffLine): number {
  const reasonsAgainstB = reasonsAgainst(b);
  return reasonsAgainst(a).reduce((difference, reason, index) => difference || reason - reasonsAgainstB[index]!, 0);
}

/** Reads all lines of the job that may match a label, because the screen doesn't have all of them. */
function readMatchingLines(label: string, code = label): Promise<CheckOffLine[]> {
  const alternatives = [
    { name: 'upper(rcbarcode)', op: 'in', val: [label, code].map((text) => text.toUpperCase()) },
    { name: 'rcno', op: 'in', val: [code, itemNumberInLabel(code) ?? code] },
  ] as const;
  const hasLabel = alternatives.map((condition) => [condition]);
  return remcost.get({ rp: current.removal.rnumber, estAct: 'A', conditions: [hasLabel] });
}

/**
 * Finds the item with a scanned label, first on the screen and then in the rest of the job. A work of art from the rest
 * of the job is added to the current diary entry: it is obviously there, even if it was planned for another one.
 */
async function findLine(label: string, code?: string): Promise<CheckOffLine | undefined> {
  const labelTests = createLabelTests(label, code);
  const findIn = (lines: readonly CheckOffLine[]) =>
    labelTests.map((matches) => lines.filter(matches).sort(compareLikelihood)[0]).find((line) => line !== undefined);
  const lineOnScreen = findIn(checkOffData.lines);
  if (lineOnScreen) return lineOnScreen;
  const otherLine = findIn(await readMatchingLines(label, code));
  if (!otherLine || !checkOffState.isFineArt || !currentDiaryEntryId()) return otherLine;
  await addLineToAppointment(otherLine, currentDiaryEntryId());
  await reloadLines();
  return findIn(checkOffData.lines) ?? otherLine;
}

/**
 * Returns the object that was added for a scanned label before. The office has given it another number, so the label is
 * only part of its description.
 */
const findObjectAddedFor = (code: string): CheckOffLine | undefined =>
  checkOffData.lines.find(({ rcdesc: description }) =>
    [code, SCANNED_OBJECT].every((part) => description.toLowerCase().includes(part.toLowerCase())),
  );

/** Handles a label that no item has. */
function handleMissingLine(code: string): Promise<unknown> {
  const addedObject = findObjectAddedFor(code);
  if (!addedObject) return handleUnmatchedScan(code);
  const params = [addedObject.rcbarcode, code];
  return message.alert("Object %1 has already been added with the scan of '%2'", { params });
}

/** Whether the code is the label of a container, such as "P12", with items in it. */
const isContainer = (code: string): boolean =>
  checkOffSettings.isCheckedByContainer() &&
  checkOffSettings.hasBarcodeLabels() &&
  /p/i.test(code) &&
  linesInContainer(code).length > 0;

/**
 * Returns the container with this label, if there is one. An item with the same label goes first, unless it is an
 * unknown item: that was only added because the container had not arrived on this device yet.
 */
function findContainer(code: string, line?: CheckOffLine): string | undefined {
  const container = code.toUpperCase();
  return (!line || isUnknown(line)) && isContainer(container) ? container : undefined;
}

/** Checks off what was scanned: all items in a container, or one item. */
function checkOff(code: string, line?: CheckOffLine): Promise<unknown> {
  const container = findContainer(code, line);
  if (container) return askOncePerLabel(code, () => checkGroup(container, true));
  return line ? selectItem(line, true) : handleMissingLine(code);
}

/**
 * The last scan. If the same label is scanned twice in a row, it means the same item. Otherwise the second scan would
 * tick another item with the same number.
 */
let lastScan = { label: '', lineId: 0 };

/**
 * Checks off the item or container with a scanned label. Resolves as soon as the item is found. So the next scan waits
 * neither until the tick is saved nor until the user has answered a question.
 */
async function scanBarcode(scannedText: string, visit: PageVisit): Promise<void> {
  const code = scanWithoutJobNumber(scannedText, current.removal.rnumber);
  if (code === '') return;
  const label = `${scannedText}/${checkOffState.selectedDestination}`;
  const lastLine = checkOffData.lines.find(({ tableID }) => label === lastScan.label && tableID === lastScan.lineId);
  const line = lastLine ?? (await visit.throwIfEnded(findLine(scannedText.replace('`', ''), code)));
  lastScan = { label, lineId: line?.tableID ?? 0 };
  const isOfOtherJob = code === undefined;
  if (!line && isOfOtherJob) {
    const text = 'Item is not assigned to this job. Please double-check your item.';
    return events.emit('notice', { title: 'Barcode Failed', text });
  }
  if (line && isVoided(line)) {
    const text = 'This item is voided. It can not be checked off.';
    return events.emit('notice', { title: 'Item Voided', text });
  }
  void attempt('Barcode', async () => {
    await visit.throwIfEnded(checkOff(code ?? scannedText, line));
    // The camera closes after each label, so open it for the next one.
    if (isCameraEnabled()) barcode.setStatus(true);
  });
}

/**
 * Returns the receiver of the labels that are scanned on the check-off page. Labels that are scanned while the items
 * are being loaded are looked up after that, when `opening` resolves.
 */
export const createScanReceiver = (visit: PageVisit, opening: Promise<unknown>): ScanReceiver => ({
  scan: (scannedText) => opening.then(() => scanBarcode(scannedText, visit)),
  // The ticks of the last scans would be lost otherwise.
  shouldFinishBeforeLeaving: true,
  // The crew scans on while a question about an earlier label is open.
  canScanDuringQuestions: true,
  /** Runs when the user taps the scan button. Without items or a check, scanning doesn't begin. */
  init(fadeButton) {
    if (!requireItems()) return false;
    if (!needsFirstCheck()) return true;
    fadeButton();
    void attempt('Add Check', addFirstCheck);
    return false;
  },
});
