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
import { type InventoryItem, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventorySettings, inventoryState } from '../state/screen';
import { selectedPlace, toStoredPlaceName } from '../state/selectedPlace';
import { storeManualItem } from './manualItem';
import { incrementBarcode, isDigits, nextLabels } from './numbering';
import { showItemAndAskForDetails } from './showAddedLine';

/** Whether the user can add items by scanning their labels. Estimated items have no labels. */
export const canScan = (): boolean =>
  inventoryState.mode === 'A' && (inventorySettings.hasBarcodes() || inventoryState.isAssetJob);

/** Whether scanned codes are stored as item numbers. Otherwise they are stored as barcodes. */
const areCodesItemNumbers = (): boolean => !inventoryState.isAssetJob && !inventorySettings.hasBarcodeColumn();

/** Returns the description that an item has until the user enters another one. */
const createScannedName = (code: string): string => `Scanned Item: ${code}`;

/** Removes the job number that some labels have before the code: in job 1234, "1234-0050" becomes "0050". */
const removeJobNumber = (label: string): string => labelWithoutJobNumber(label, current.removal.rnumber);
const getCodeToStore = (scanned = ''): string => (areCodesItemNumbers() ? removeJobNumber(scanned) : scanned);

type LabelledItem = Pick<InventoryItem, 'tableID' | 'rcto'> & Partial<Pick<InventoryItem, 'rclot' | 'rctag'>>;

/** Whether another item of the job already has the scanned code, as its barcode or as its item number. */
async function isCodeInUse(code: string, item: LabelledItem): Promise<boolean> {
  // If codes are item numbers, but the office doesn't number items, the code of a scanned item is only in its name.
  const hasCode = ({ rcbarcode: itemBarcode, rcdesc: description }: InventoryItem) =>
    isSameLabel(removeJobNumber(code), removeJobNumber(itemBarcode)) ||
    (areCodesItemNumbers() && description === createScannedName(code));
  const isOtherItem = (other: InventoryItem) =>
    other.tableID !== item.tableID &&
    other.rcdesc !== UNKNOWN_ITEM &&
    (inventoryState.isAssetJob || modeOf(other) === 'A');
  if (inventoryItems.all().some((other) => isOtherItem(other) && hasCode(other))) return true;
  if (!areCodesItemNumbers()) return false;
  // `checkrcno` returns whether no other item has this number.
  const isNumberFree = await remcost.checkrcno({
    ...item,
    rpidnumber: current.removal.rnumber,
    rcactuals: 'A', // an actual item, not an estimated one
    rcno: String(BigInt(code)), // the item number, without leading zeros
  });
  return !isNumberFree;
}

/** Shows the user the result of a scan: the new item, or the reason why the code was refused. */
type ShowResult = () => Promise<unknown>;

/**
 * Returns undefined if the item can get the scanned code. Otherwise returns the function that tells the user why not.
 */
async function findRefusal(code: string, item: LabelledItem): Promise<ShowResult | undefined> {
  if (areCodesItemNumbers() && !isDigits(code)) return () => message.alert('Barcodes must be a number.');
  const isInUse = await inventoryItems.write(() => isCodeInUse(code, item));
  return isInUse ? () => message.alert('Barcode %1 is already in use.', { params: code }) : undefined;
}

/**
 * Merges the placeholders for unknown labels into the items that now have these labels. Call this after an item has got
 * a label. A label may have been scanned at an inventory check, such as Loading, before anybody had added its item to
 * the inventory.
 */
async function mergeUnknownLabels(): Promise<void> {
  if (await mergePlaceholders([current.removal.rnumber])) await inventoryItems.reload();
}

/**
 * Adds an item to the inventory when the user has scanned its label. In asset management, the new item belongs to the
 * ticked product. Returns the function that shows the user the result.
 */
async function addScannedItem(scanned: string, visit: PageVisit): Promise<ShowResult> {
  const code = getCodeToStore(scanned);
  // Whether an item number is still free depends on the destination of the item and on its lot of labels.
  const { lotColour, lotNumber } = nextLabels;
  const destination = toStoredPlaceName(selectedPlace.dest);
  const newItem = { tableID: 0, rcto: destination, rclot: lotColour, rctag: lotNumber };
  const showRefusal = await findRefusal(code, newItem);
  if (showRefusal) return showRefusal;
  // The ticked product counts even if a search hides it.
  const [tickedId] = [...inventoryItems.tickedIds(), ...inventoryItems.ticks.keys];
  const tickedProduct = inventoryState.isAssetJob && tickedId ? inventoryItems.get(tickedId) : undefined;
  const isProductInCatalogue = !!tickedProduct?.inid;
  if (isProductInCatalogue) {
    const id = await addProductItem(tickedProduct.tableID, code);
    return () => showItemAndAskForDetails(id, visit);
  }
  // `startManual`: the new item gets the number after `startNo`, which is the scanned one.
  const scannedLabel = areCodesItemNumbers()
    ? { barcode: '', startManual: 'Y', startNo: String(BigInt(code) - 1n) }
    : { barcode: code };
  const showNewItem = await storeManualItem(createScannedName(code), scannedLabel);
  await mergeUnknownLabels();
  return showNewItem;
}

/**
 * Adds an item to the inventory for each label that the user scans, until they leave the page. Each item is stored
 * immediately, but the results are shown one after another. So the user can scan the next label before they have read
 * the last message. After each result, the camera opens again until the user closes it.
 */
export function enableItemScanning(visit: PageVisit): void {
  const showInOrder = createQueue();
  const showLater = (showResult: ShowResult) =>
    attempt('Barcode', async () => {
      await showInOrder(showResult);
      const isPageOpen = !visit.hasEnded;
      if (isCameraEnabled() && isPageOpen) barcode.setStatus(); // opens the camera
    });
  barcode.enable(visit, {
    force: inventoryState.isAssetJob, // asset management needs barcodes even if the office has turned them off
    enabled: canScan,
    shouldFinishBeforeLeaving: true,
    scan: async (code) => void showLater(await addScannedItem(code, visit)),
  });
}

/**
 * Lets the user scan the label of an item that is already in the inventory. If another item has the same label, shows a
 * message and lets the user scan again.
 */
export async function scanLabelForItem(tableID: number): Promise<void> {
  const code = getCodeToStore(await barcode.manualScan());
  const item = inventoryItems.get(tableID);
  if (!code || !item) return;
  const showRefusal = await findRefusal(code, item);
  if (showRefusal) {
    // While the message is open, ignore further scans. Otherwise they would add new items to the inventory.
    await barcode.scanDuring(showRefusal(), { scan: showScanIgnoredMessage, canScanDuringQuestions: true });
    return scanLabelForItem(tableID);
  }
  const newLabel = areCodesItemNumbers() ? { rcno: String(BigInt(code)) } : { rcbarcode: code };
  await inventoryItems.save({ tableID, ...newLabel });
  if (!areCodesItemNumbers()) nextLabels.barcode = incrementBarcode(code);
  await mergeUnknownLabels();
}
