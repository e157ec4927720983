import { storage } from '#device/storage';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { type InventoryItem, isFurnitureOrPacking, itemNumberOf, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventorySettings } from '../state/screen';

/*
 * Packers stick numbered labels on the actual items. Some companies have labels in sets, called lots, each with a
 * colour and a number. For new furniture and cartons, the first row that applies counts:
 *
 * | If …                                  | the new item gets …                           |
 * | ------------------------------------- | --------------------------------------------- |
 * | the packer uses a lot                 | the next number of this lot that isn't in use |
 * | its number was scanned                | the scanned number                            |
 * | the packer has entered a start number | this number                                   |
 * | none of these                         | the number after the highest one in use       |
 *
 * Usually, the start number is only for the next item. With `isStartNumberKept`, all new items are numbered from there,
 * and skip numbers in use if each number must be unique in the job.
 *
 * If automatic numbering is off, new items only get numbers from lots. Barcodes come from a separate roll.
 */

export const nextLabels = createState({
  lotColour: '',
  /** The number of the lot itself, not of a label. */
  lotNumber: '',
  /** The number of the next label in this lot. */
  itemNumber: 1,
  barcode: '',
  /** Only set after the packer has entered a start number. */
  numberBeforeStart: undefined as number | undefined,
});

export type NextLabels = typeof nextLabels;

/** After Undo, the labels of the item are used again, unless the user has already continued with other labels. */
export function restoreLabels(before: NextLabels, after: NextLabels): void {
  const isUnchanged = Object.entries(after).every(([name, value]) => nextLabels[name as keyof NextLabels] === value);
  if (isUnchanged) Object.assign(nextLabels, before);
}

const getActualItems = (): InventoryItem[] => inventoryItems.all().filter((item) => modeOf(item) === 'A');
const isStartNumberKept = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isLotInUse = (): boolean => inventorySettings.hasLots() && !!nextLabels.lotColour;

const getNumbersInLot = (): string[] =>
  getActualItems()
    .filter(({ rclot: colour, rctag: number }) => colour === nextLabels.lotColour && number === nextLabels.lotNumber)
    .map(({ rcno: itemNumber }) => itemNumber);

export function getNumberOptions({ startNo: scannedNumber }: InventoryAddWrapper): InventoryAddWrapper {
  if (isLotInUse()) return { forceNo: nextLabels.itemNumber, numList: getNumbersInLot() };
  if (scannedNumber || nextLabels.numberBeforeStart === undefined) return {};
  const mustSkipUsedNumbers = isStartNumberKept() && isNumberUniqueInJob();
  const numbersToSkip = mustSkipUsedNumbers ? getActualItems().flatMap(({ rcno: itemNumber }) => itemNumber || []) : [];
  return { startManual: 'Y', startNo: nextLabels.numberBeforeStart, numList: numbersToSkip };
}

/** Call this only after the last new item was stored, so that a failed attempt doesn't leave a gap in the numbers. */
export function advanceItemNumber(lastItem: Pick<InventoryItem, 'rcno' | 'rctype'>): void {
  const lastNumber = itemNumberOf(lastItem);
  const isVehicle = lastItem.rctype === 'Vehicle';
  if (isLotInUse()) Object.assign(nextLabels, { itemNumber: lastNumber + 1, numberBeforeStart: undefined });
  else if (nextLabels.numberBeforeStart !== undefined && !isVehicle)
    nextLabels.numberBeforeStart = isStartNumberKept() ? lastNumber || nextLabels.numberBeforeStart : undefined;
}

export const isNewestItem = (id = 0): boolean => inventoryItems.all().every(({ tableID }) => tableID <= id);

export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** "00100" follows "00099". Returns an empty text if the code is not a number. */
export const incrementBarcode = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** A barcode that is not a number is returned alone. */
function createBarcodeSeries(firstBarcode: string, count: number): string[] {
  const series: string[] = [];
  for (let next = firstBarcode; next && series.length < count; next = incrementBarcode(next)) series.push(next);
  return series;
}

/** Some barcodes may be in use, so more are looked up than are needed. */
const EXTRA_BARCODES = 20;

/** Skips the barcodes of all jobs on this device, because a roll is used for one job after another. */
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

/** The names of the stored values must stay, because older versions of the app have stored them, too. */
export function saveNextLabels(): void {
  const { lotColour, lotNumber, itemNumber, barcode } = nextLabels;
  const lot = { rclot: lotColour, rctag: lotNumber, tag: itemNumber };
  storage.set(STORAGE_KEY, JSON.stringify({ job: current.removal.rnumber, ...lot, rcbarcode: barcode }));
}

/**
 * The roll of barcodes continues from job to job. If this was the last inventory on this device, its lot continues
 * where the packer has left off, otherwise after the latest item with a lot. If the job has actual items, but none of
 * them has a lot, the packer uses none.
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
