import { storage } from '#device/storage';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { type InventoryLine, isFurnitureOrPacking, itemNumberOf, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventorySettings } from '../state/screen';

/**
 * The labels that the next new item gets. Packers stick numbered labels on the items. They come in lots, each with a
 * colour and a number, or on a roll with barcodes.
 */
export const nextLabels = createState({
  /** The colour of the current lot. */
  rclot: '',
  /** The number of the current lot. */
  rctag: '',
  /** The next item number in the current lot. */
  tag: 1,
  /** The next barcode of the roll. The same roll is used for several customers. */
  rcbarcode: '',
  /** The number before the start number, if the user has entered one in this visit. */
  startAfter: undefined as number | undefined,
});

export type NextLabels = typeof nextLabels;

/**
 * Makes the labels of an undone addition available again. `after` are the next labels as the addition has left them. If
 * they have changed since, the user already continues with other labels, and these stay.
 */
export function restoreLabels(before: NextLabels, after: NextLabels): void {
  if (Object.entries(after).every(([name, value]) => nextLabels[name as keyof NextLabels] === value))
    Object.assign(nextLabels, before);
}

const getActualLines = (): InventoryLine[] => inventoryLines.all().filter((line) => modeOf(line) === 'A');
/** Whether all further items are numbered from the start number. Otherwise only the next addition is. */
const isStartNumberKept = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isLotInUse = (): boolean => inventorySettings.hasLots() && !!nextLabels.rclot;

const getNumbersInLot = (): string[] =>
  getActualLines().flatMap(({ rclot, rctag, rcno }) =>
    rclot === nextLabels.rclot && rctag === nextLabels.rctag ? rcno : [],
  );

/**
 * Returns where the numbers of new actual lines begin: in the current lot, or at the start number that the user has
 * entered. Returns no options if they follow the highest number in use, or if the request has a number that was scanned
 * from the item's label. `numList` are the numbers to skip.
 */
export function getNumberOptions({ startNo: scannedNumber }: InventoryAddWrapper): InventoryAddWrapper {
  if (isLotInUse()) return { forceNo: nextLabels.tag, numList: getNumbersInLot() };
  if (scannedNumber || nextLabels.startAfter === undefined) return {};
  const mustSkipUsedNumbers = isStartNumberKept() && isNumberUniqueInJob();
  const numList = mustSkipUsedNumbers ? getActualLines().flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: nextLabels.startAfter, numList };
}

/**
 * Prepares the number of the next item. Called only when the last new line is stored, so that an addition that fails
 * uses up no number.
 */
export function advanceItemNumber(lastLine: Pick<InventoryLine, 'rcno' | 'rctype'>): void {
  if (isLotInUse()) Object.assign(nextLabels, { tag: itemNumberOf(lastLine) + 1, startAfter: undefined });
  else if (nextLabels.startAfter !== undefined && lastLine.rctype !== 'Vehicle')
    nextLabels.startAfter = isStartNumberKept() ? itemNumberOf(lastLine) || nextLabels.startAfter : undefined;
}

/**
 * Whether the job has no newer line. If the user changes the lot of the newest line, the next items continue in this
 * lot. In an older line, such a change is only a correction.
 */
export const isNewestLine = (id = 0): boolean => inventoryLines.all().every(({ tableID }) => tableID <= id);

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

/** Returns the next barcodes of the roll for new lines. Skips those that any item on this device already has. */
export async function findFreeBarcodes(count: number): Promise<string[]> {
  const freeBarcodes: string[] = [];
  let next = inventorySettings.hasBarcodes() ? nextLabels.rcbarcode : '';
  while (next && freeBarcodes.length < count) {
    const series = createBarcodeSeries(next, count + EXTRA_BARCODES);
    const linesInSeries = await remcost.get([{ name: 'rcbarcode', op: 'in', val: series }], { fields: ['rcbarcode'] });
    const usedBarcodes = new Set(linesInSeries.map(({ rcbarcode }) => rcbarcode));
    freeBarcodes.push(...series.filter((barcode) => !usedBarcodes.has(barcode)));
    next = incrementBarcode(series.at(-1) ?? '');
  }
  return freeBarcodes.slice(0, count);
}

const STORAGE_KEY = 'labels';

/** Stores the next labels on the device, so that they are still right after the app has ended. */
export const saveLabels = (): void =>
  storage.set(STORAGE_KEY, JSON.stringify({ job: current.removal.rnumber, ...nextLabels, startAfter: undefined }));

/**
 * Finds the next labels when the inventory opens. The roll of barcodes continues from job to job. A lot belongs to one
 * job: it continues where this device has left it there, or else after the latest item that has a lot. If the job has
 * items but none has a lot, the lot of the last customer ends.
 */
export function loadLabels(): void {
  const { job, rcbarcode = '', ...savedLot } = JSON.parse(storage.get(STORAGE_KEY) ?? '{}');
  nextLabels.rcbarcode = rcbarcode;
  if (job === current.removal.rnumber && savedLot.rclot) return void Object.assign(nextLabels, savedLot);
  const items = getActualLines().filter(isFurnitureOrPacking);
  const [latestItem] = items.filter(({ rclot }) => rclot).sort((a, b) => b.tableID - a.tableID);
  if (latestItem)
    Object.assign(nextLabels, {
      rclot: latestItem.rclot,
      rctag: latestItem.rctag || nextLabels.rctag,
      tag: itemNumberOf(latestItem) + 1,
    });
  else if (items.length) Object.assign(nextLabels, { rclot: '', rctag: '' });
}
