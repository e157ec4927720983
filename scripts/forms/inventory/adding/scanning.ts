import { barcode } from '#core/toolkit/barcode/barcode';
import { isCameraEnabled, showScanIgnoredMessage } from '#core/toolkit/barcode/receivers';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { PageVisit } from '#core/view/pages/visit';
import { isSameLabel, labelWithoutJobNumber } from '#records/items/labels';
import { mergePlaceholders } from '#records/items/mergePlaceholders';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { addProductItem } from '../assets/products';
import { type InventoryLine, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { storeManualItem } from './manualItem';
import { incrementBarcode, isDigits, nextLabels } from './numbering';
import { showAddedLine } from './showAddedLine';

export const canScan = (): boolean =>
  inventoryState.mode === 'A' && (inventorySettings.hasBarcodes() || inventoryState.isAssetJob);

/** Whether a scanned code becomes the item number. Otherwise it is stored as the barcode. */
const isCodeItemNumber = (): boolean => !inventoryState.isAssetJob && !inventorySettings.hasBarcodeColumn();

const createScannedName = (code: string): string => `Scanned Item: ${code}`;

/** Removes the job number that some labels have before the code: in job 1234, "1234-0050" becomes "0050". */
const removeJobNumber = (label: string): string => labelWithoutJobNumber(label, current.removal.rnumber);
const getCodeToStore = (scanned = ''): string => (isCodeItemNumber() ? removeJobNumber(scanned) : scanned);

type LabelledLine = Pick<InventoryLine, 'tableID' | 'rcto'> & Partial<Pick<InventoryLine, 'rclot' | 'rctag'>>;

/** Whether another item of the job already has the scanned code, as its barcode or its number. */
async function isCodeInUse(code: string, line: LabelledLine): Promise<boolean> {
  // If the office doesn't number items, the code of a scanned item is only in its description.
  const hasCode = ({ rcbarcode, rcdesc }: InventoryLine) =>
    isSameLabel(removeJobNumber(code), removeJobNumber(rcbarcode)) ||
    (isCodeItemNumber() && rcdesc === createScannedName(code));
  const isOtherItem = (other: InventoryLine) =>
    other.tableID !== line.tableID &&
    other.rcdesc !== UNKNOWN_ITEM &&
    (inventoryState.isAssetJob || modeOf(other) === 'A');
  if (inventoryLines.all().some((other) => isOtherItem(other) && hasCode(other))) return true;
  if (!isCodeItemNumber()) return false;
  const isNumberFree = await remcost.checkrcno({
    ...line,
    rpidnumber: current.removal.rnumber,
    rcactuals: 'A',
    rcno: String(BigInt(code)),
  });
  return !isNumberFree;
}

/** Shows the user the result of a scan: the new line, or the reason why the code was refused. */
type ShowResult = () => Promise<unknown>;

/** Returns undefined if the line can have the code. Otherwise returns the function that tells the user why not. */
async function checkCode(code: string, line: LabelledLine): Promise<ShowResult | undefined> {
  if (isCodeItemNumber() && !isDigits(code)) return () => message.alert('Barcodes must be a number.');
  const isInUse = await inventoryLines.write(() => isCodeInUse(code, line));
  return isInUse ? () => message.alert('Barcode %1 is already in use.', { params: code }) : undefined;
}

/**
 * Merges lines that were made for unknown labels into the items that now have these labels. A label may have been
 * scanned at a check before its item was in the inventory.
 */
async function mergeUnknownLabels(): Promise<void> {
  if (await mergePlaceholders([current.removal.rnumber])) await inventoryLines.reload();
}

/**
 * Adds a line for a scanned label. In asset management, it is an item of the ticked product. Returns the function that
 * shows the user the result.
 */
async function addScannedItem(scanned: string, visit: PageVisit): Promise<ShowResult> {
  const code = getCodeToStore(scanned);
  const { rclot, rctag } = nextLabels;
  const showRefusal = await checkCode(code, { tableID: 0, rcto: toStoredPlaceName(selectedPlace.dest), rclot, rctag });
  if (showRefusal) return showRefusal;
  // The ticked product counts even if a search hides it.
  const [tickedId] = [...inventoryLines.tickedIds(), ...inventoryLines.ticks.keys];
  if (inventoryState.isAssetJob && tickedId && inventoryLines.get(tickedId)?.inid) {
    const id = await addProductItem(tickedId, code);
    return () => showAddedLine(id, visit);
  }
  // New lines get the number after `startNo`.
  const scannedLabel = isCodeItemNumber()
    ? { barcode: '', startManual: 'Y', startNo: String(BigInt(code) - 1n) }
    : { barcode: code };
  const showNewLine = await storeManualItem(createScannedName(code), scannedLabel);
  await mergeUnknownLabels();
  return showNewLine;
}

/**
 * Adds a line for each label that the user scans on the inventory screen. The line is stored at once. The results are
 * shown one after another, so the user can scan on before they have read or answered the last one. After each result,
 * the camera opens again for the next label, until the user closes it.
 */
export function enableItemScanning(visit: PageVisit): void {
  const showInOrder = createQueue();
  const showLater = (showResult: ShowResult) =>
    attempt('Barcode', async () => {
      await showInOrder(showResult);
      if (isCameraEnabled() && !visit.hasEnded) barcode.setStatus();
    });
  barcode.enable(visit, {
    force: inventoryState.isAssetJob,
    enabled: canScan,
    shouldFinishBeforeLeaving: true,
    scan: async (code) => void showLater(await addScannedItem(code, visit)),
  });
}

/**
 * Lets the user scan the label of an existing line. If the line can't have this code, tells why and asks for another.
 */
export async function scanLabelForLine(tableID: number): Promise<void> {
  const code = getCodeToStore(await barcode.manualScan());
  const line = inventoryLines.get(tableID);
  if (!code || !line) return;
  const showRefusal = await checkCode(code, line);
  if (showRefusal) {
    // Until the user has read the refusal, further scans are not used. They must not add new items to the inventory.
    await barcode.scanDuring(showRefusal(), { scan: showScanIgnoredMessage, canScanDuringQuestions: true });
    return scanLabelForLine(tableID);
  }
  await inventoryLines.save({
    tableID,
    ...(isCodeItemNumber() ? { rcno: String(BigInt(code)) } : { rcbarcode: code }),
  });
  if (!isCodeItemNumber()) nextLabels.rcbarcode = incrementBarcode(code);
  await mergeUnknownLabels();
}
