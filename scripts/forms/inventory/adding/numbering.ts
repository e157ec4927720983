import { storage } from '#device/storage';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { type InventoryItem, isFurnitureOrPacking, itemNumberOf, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventorySettings } from '../state/screen';

/**
 * The labels that the next new item gets. Packers stick numbered labels on the items. They come in lots, each with a
 * colour and a number, or on a roll with barcodes.
 */
export const nextLabels = createState({
  /** The colour of the current lot. */
  lotColour: '',
  /** The number of the current lot. */
  lotNumber: '',
  /** The next item number in the current lot. */
  itemNumber: 1,
  /** The next barcode of the roll. The same roll is used for several customers. */
  barcode: '',
  /** The number before the start number, if the user has entered one in this visit. */
  numberBeforeStart: undefined as number | undefined,
});

export type NextLabels = typeof nextLabels;

/**
 * Makes the labels of an item available again after the user has undone adding it. `before` and `after` are the next
 * labels from before and after the item was added. If the next labels have changed since, the user has already
 * continued with other labels, so they stay as they are.
 */
export function restoreLabels(before: NextLabels, after: NextLabels): void {
  const isUnchanged = Object.entries(after).every(([name, value]) => nextLabels[name as keyof NextLabels] === value);
  if (isUnchanged) Object.assign(nextLabels, before);
}

/** Returns the actual items, which have labels with numbers. Estimated ones have no labels yet. */
const getActualItems = (): InventoryItem[] => inventoryItems.all().filter((item) => modeOf(item) === 'A');
/**
 * Whether all further items are numbered consecutively from the start number that the packer has entered. Otherwise
 * only the next added items are, and later ones follow the highest number in use.
 */
const isStartNumberKept = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isLotInUse = (): boolean => inventorySettings.hasLots() && !!nextLabels.lotColour;

/** Returns the item numbers that are already used in the current lot of labels. */
const getNumbersInLot = (): string[] =>
  getActualItems()
    .filter(({ rclot: colour, rctag: number }) => colour === nextLabels.lotColour && number === nextLabels.lotNumber)
    .map(({ rcno: itemNumber }) => itemNumber);

/**
 * Returns the options that decide how new items are numbered: from the next label of the current lot (`forceNo`), or
 * from the start number that the user has entered. `numList` are the numbers to skip. Returns no options if the number
 * was scanned from the item's label, or if the numbers simply follow the highest one in use.
 */
export function getNumberOptions({ startNo: scannedNumber }: InventoryAddWrapper): InventoryAddWrapper {
  if (isLotInUse()) return { forceNo: nextLabels.itemNumber, numList: getNumbersInLot() };
  if (scannedNumber || nextLabels.numberBeforeStart === undefined) return {};
  const mustSkipUsedNumbers = isStartNumberKept() && isNumberUniqueInJob();
  const numbersToSkip = mustSkipUsedNumbers ? getActualItems().flatMap(({ rcno: itemNumber }) => itemNumber || []) : [];
  // `startManual`: the first new item gets the number after `startNo`.
  return { startManual: 'Y', startNo: nextLabels.numberBeforeStart, numList: numbersToSkip };
}

/**
 * Sets the number that the next item gets. Call this only after the last new item was stored, so that a failed attempt
 * doesn't leave a gap in the numbers.
 */
export function advanceItemNumber(lastItem: Pick<InventoryItem, 'rcno' | 'rctype'>): void {
  const lastNumber = itemNumberOf(lastItem);
  const isVehicle = lastItem.rctype === 'Vehicle';
  if (isLotInUse()) Object.assign(nextLabels, { itemNumber: lastNumber + 1, numberBeforeStart: undefined });
  else if (nextLabels.numberBeforeStart !== undefined && !isVehicle)
    nextLabels.numberBeforeStart = isStartNumberKept() ? lastNumber || nextLabels.numberBeforeStart : undefined;
}

/**
 * Whether the job has no newer item than this one. If the user changes the lot of the newest item, the next items
 * continue in this lot. In an older item, such a change is only a correction.
 */
export const isNewestItem = (id = 0): boolean => inventoryItems.all().every(({ tableID }) => tableID <= id);

export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** Returns the barcode after this one, such as "00100" after "00099". It is empty if the code is not a number. */
export const incrementBarcode = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** Returns consecutive barcodes, such as "98", "99" and "100". A barcode that is not a number is returned alone. */
function createBarcodeSeries(firstBarcode: string, count: number): string[] {
  const series: string[] = [];
  for (let next = firstBarcode; next && series.length < count; next = incrementBarcode(next)) series.push(next);
  return series;
}

/** How many more barcodes are looked up than are needed, because some may be in use. */
const EXTRA_BARCODES = 20;

/**
 * Returns the next barcodes of the roll of labels for new items. Skips barcodes that are already used on this device.
 */
export async function findFreeBarcodes(count: number): Promise<string[]> {
  const freeBarcodes: string[] = [];
  let next = inventorySettings.hasBarcodes() ? nextLabels.barcode : '';
  while (next && freeBarcodes.length < count) {
    const series = createBarcodeSeries(next, count + EXTRA_BARCODES);
    const itemsInSeries = await remcost.get([{ name: 'rcbarcode', op: 'in', val: series }], { fields: ['rcbarcode'] });
    const usedBarcodes = new Set(itemsInSeries.map(({ rcbarcode: barcode }) => barcode));
    freeBarcodes.push(...series.filter((barcode) => !usedBarcodes.has(barcode)));
    next = incrementBarcode(series.at(-1) ?? '');
  }
  return freeBarcodes.slice(0, count);
}

const STORAGE_KEY = 'labels';

/**
 * Stores the next labels on the device, so that the packer can continue with them after a restart of the app. The names
 * of the stored values must stay, because older versions of the app have stored them too.
 */
export function saveNextLabels(): void {
  const { lotColour, lotNumber, itemNumber, barcode } = nextLabels;
  const lot = { rclot: lotColour, rctag: lotNumber, tag: itemNumber };
  storage.set(STORAGE_KEY, JSON.stringify({ job: current.removal.rnumber, ...lot, rcbarcode: barcode }));
}

/**
 * Finds out which labels the packer uses next, when the inventory opens. The roll of barcodes continues from job to
 * job. Numbered labels come in sets of one colour, called lots, and each lot is used for a single job. The lot
 * continues where this device has left off or, if another device was used, after the latest item that has a lot. If the
 * job has items without lots, the last lot isn't used any more.
 */
export function loadNextLabels(): void {
  const savedLabels = JSON.parse(storage.get(STORAGE_KEY) ?? '{}');
  const { job: savedJobNumber, rclot: savedColour, rctag: savedLotNumber, tag: savedItemNumber } = savedLabels;
  nextLabels.barcode = savedLabels.rcbarcode ?? '';
  const canContinueSavedLot = savedJobNumber === current.removal.rnumber && savedColour;
  if (canContinueSavedLot) {
    Object.assign(nextLabels, { lotColour: savedColour, lotNumber: savedLotNumber, itemNumber: savedItemNumber });
    return;
  }
  const labelledItems = getActualItems().filter(isFurnitureOrPacking);
  const itemsWithLot = labelledItems.filter(({ rclot: lotColour }) => lotColour);
  const [latestItem] = itemsWithLot.sort((a, b) => b.tableID - a.tableID);
  if (latestItem) {
    const { rclot: lotColour, rctag: lotNumber } = latestItem;
    const nextNumber = itemNumberOf(latestItem) + 1;
    Object.assign(nextLabels, { lotColour, lotNumber: lotNumber || nextLabels.lotNumber, itemNumber: nextNumber });
  } else if (labelledItems.length) Object.assign(nextLabels, { lotColour: '', lotNumber: '' });
}
