import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { getSetting } from '#session/codes';
import { isGoods, type Line, type Mode, modeOf, numberOf } from '../state/line';
import { lines } from '../state/lines';
import { preserved, uses } from '../state/screen';
import { barcodeAfter, freeBarcodes } from './counting';

/** What the user has said about numbers in this visit. */
export const numbering = {
  /** The next tag of the lot. */
  tag: 1,
  /** The number before the one that he wants to go on with. */
  after: undefined as number | undefined,
};

const linesOf = (mode: Mode): Line[] => lines.all().filter((line) => modeOf(line) === mode);
const isRunning = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isInLot = (): boolean => uses.lots() && !!preserved.rclot;

/** Where the numbers of new actual lines begin, if not after the highest in use. */
export function wantedNumbers(): InventoryAddWrapper {
  if (isInLot()) return { forceNo: numbering.tag };
  if (numbering.after === undefined) return {};
  const numList = isRunning() && isUniqueInJob() ? linesOf('A').flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: numbering.after, numList };
}

/** Counts on once lines are stored: a failed add uses up no number. */
export function noteNumbers(count: number, last: number): void {
  if (isInLot()) numbering.tag += count;
  else if (numbering.after !== undefined) numbering.after = isRunning() ? last || numbering.after : undefined;
}

/** One label of the roll for each new line. */
export function nextBarcodes(count: number, mode: Mode): string[] {
  if (!uses.barcodes() || !preserved.rcbarcode) return [];
  return freeBarcodes(preserved.rcbarcode, count, new Set(linesOf(mode).map(({ rcbarcode }) => rcbarcode)));
}

/** Takes up the lot and the roll where the job's highest number left them. */
export function loadLotTag(): void {
  const actual = linesOf('A').filter(isGoods);
  const top = actual.reduce((high, line) => (high && numberOf(high) >= numberOf(line) ? high : line), actual[0]);
  numbering.tag = top?.rclot ? numberOf(top) + 1 : 1;
  if (!top) return;
  preserved.rclot = top.rclot;
  preserved.rcbarcode = barcodeAfter(/^\d*/.exec(top.rcbarcode)?.[0] ?? '') || preserved.rcbarcode;
}
