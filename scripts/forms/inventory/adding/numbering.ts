import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper, PreservedValues } from '#records/items/adding/itemRequest';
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

/** Where lot, roll and start number stand. */
export const labelsNow = () => {
  const { rclot, rctag, rcbarcode } = preserved;
  return { ...numbering, rclot, rctag, rcbarcode };
};

export type Labels = ReturnType<typeof labelsNow>;

/** Labels that an add has used are the next ones again, unless the user has gone on with others since. */
export function giveBack({ tag, after, ...kept }: Labels, used: Labels): void {
  const now = labelsNow();
  if (Object.keys(now).some((one) => now[one as keyof Labels] !== used[one as keyof Labels])) return;
  Object.assign(numbering, { tag, after });
  Object.assign(preserved, kept);
}

const linesOf = (mode: Mode): Line[] => lines.all().filter((line) => modeOf(line) === mode);
const isRunning = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isInLot = (): boolean => uses.lots() && !!preserved.rclot;

const tagsOfLot = (): string[] =>
  linesOf('A').flatMap(({ rclot, rctag, rcno }) =>
    rclot === preserved.rclot && rctag === (preserved.rctag ?? '') ? rcno : [],
  );

/** Where the numbers of new actual lines begin, if not after the highest in use. */
export function wantedNumbers(): InventoryAddWrapper {
  if (isInLot()) return { forceNo: numbering.tag, numList: tagsOfLot() };
  if (numbering.after === undefined) return {};
  const numList = isRunning() && isUniqueInJob() ? linesOf('A').flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: numbering.after, numList };
}

/** Counts on once lines are stored: a failed add uses up no number. */
export function noteNumbers(last: Pick<Line, 'rcno' | 'rctype'>): void {
  if (isInLot()) Object.assign(numbering, { tag: numberOf(last) + 1, after: undefined });
  else if (numbering.after !== undefined && last.rctype !== 'Vehicle')
    numbering.after = isRunning() ? numberOf(last) || numbering.after : undefined;
}

/** One label of the roll for each new line. */
export function nextBarcodes(count: number, mode: Mode): string[] {
  if (!uses.barcodes() || !preserved.rcbarcode) return [];
  return freeBarcodes(preserved.rcbarcode, count, new Set(linesOf(mode).map(({ rcbarcode }) => rcbarcode)));
}

/** The lot and the roll as the job's highest number left them. */
export function lastLabels(): { tag: number; labels: PreservedValues } {
  const actual = linesOf('A').filter(isGoods);
  const top = actual.reduce((high, line) => (high && numberOf(high) >= numberOf(line) ? high : line), actual[0]);
  if (!top) return { tag: 1, labels: preserved };
  const rcbarcode = barcodeAfter(/^\d*/.exec(top.rcbarcode)?.[0] ?? '') || preserved.rcbarcode;
  return {
    tag: top.rclot ? numberOf(top) + 1 : 1,
    labels: { rclot: top.rclot, rctag: top.rctag || preserved.rctag, rcbarcode },
  };
}

export function loadLotTag(): void {
  const { tag, labels } = lastLabels();
  numbering.tag = tag;
  Object.assign(preserved, labels);
}
