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

/** Estimated items have no labels. */
export const canScan = (): boolean =>
  inventoryState.mode === 'A' && (inventorySettings.hasBarcodes() || inventoryState.isAssetJob);

/** If this is false, scanned codes are stored as barcodes. */
const areCodesItemNumbers = (): boolean => !inventoryState.isAssetJob && !inventorySettings.hasBarcodeColumn();

const createScannedName = (code: string): string => `Scanned Item: ${code}`;

/** In job 1234, "1234-0050" becomes "0050". */
const removeJobNumber = (label: string): string => labelWithoutJobNumber(label, current.removal.rnumber);
const getCodeToStore = (scanned = ''): string => (areCodesItemNumbers() ? removeJobNumber(scanned) : scanned);

type LabelledItem = Pick<InventoryItem, 'tableID' | 'rcto'> & Partial<Pick<InventoryItem, 'rclot' | 'rctag'>>;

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
  const isNumberFree = await remcost.checkrcno({
    ...item,
    rpidnumber: current.removal.rnumber,
    rcactuals: 'A',
    rcno: String(BigInt(code)), // without leading zeros
  });
  return !isNumberFree;
}

/** Shows the user the result of a scan: the new item, or the reason why the code was refused. */
type ShowResult = () => Promise<unknown>;

/** Returns undefined if the item can get the scanned code. */
async function findRefusal(code: string, item: LabelledItem): Promise<ShowResult | undefined> {
  if (areCodesItemNumbers() && !isDigits(code)) return () => message.alert('Barcodes must be a number.');
  const isInUse = await inventoryItems.write(() => isCodeInUse(code, item));
  return isInUse ? () => message.alert('Barcode %1 is already in use.', { params: code }) : undefined;
}

/**
 * Call this after an item has got a label. The label may have been scanned at a check, such as Loading, before anybody
 * had added the item.
 */
async function mergeUnknownLabels(): Promise<void> {
  if (await mergePlaceholders([current.removal.rnumber])) await inventoryItems.reload();
}

async function addScannedItem(scanned: string, visit: PageVisit): Promise<ShowResult> {
  const code = getCodeToStore(scanned);
  // Whether an item number is free depends on the destination and on the lot of labels.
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
  const scannedLabel = areCodesItemNumbers()
    ? { barcode: '', startManual: 'Y', startNo: String(BigInt(code) - 1n) }
    : { barcode: code };
  const showNewItem = await storeManualItem(createScannedName(code), scannedLabel);
  await mergeUnknownLabels();
  return showNewItem;
}

/**
 * Each item is stored immediately, but the results are shown one after another, so that the user can scan the next
 * label before they have read the last message.
 */
export function enableItemScanning(visit: PageVisit): void {
  const showInOrder = createQueue();
  const showLater = (showResult: ShowResult) =>
    attempt('Barcode', async () => {
      await showInOrder(showResult);
      const isPageOpen = !visit.hasEnded;
      if (isCameraEnabled() && isPageOpen) barcode.setStatus(); // opens the camera again, until the user closes it
    });
  barcode.enable(visit, {
    force: inventoryState.isAssetJob, // asset management needs barcodes even if the office has turned them off
    enabled: canScan,
    shouldFinishBeforeLeaving: true,
    scan: async (code) => void showLater(await addScannedItem(code, visit)),
  });
}

export async function scanLabelForItem(tableID: number): Promise<void> {
  const code = getCodeToStore(await barcode.manualScan());
  const item = inventoryItems.get(tableID);
  if (!code || !item) return;
  const showRefusal = await findRefusal(code, item);
  if (showRefusal) {
    // Without this receiver, a scan during the message would add a new item to the inventory.
    await barcode.scanDuring(showRefusal(), { scan: showScanIgnoredMessage, canScanDuringQuestions: true });
    return scanLabelForItem(tableID);
  }
  const newLabel = areCodesItemNumbers() ? { rcno: String(BigInt(code)) } : { rcbarcode: code };
  await inventoryItems.save({ tableID, ...newLabel });
  if (!areCodesItemNumbers()) nextLabels.barcode = incrementBarcode(code);
  await mergeUnknownLabels();
}
