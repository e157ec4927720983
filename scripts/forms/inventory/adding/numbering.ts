import { storage } from '#device/storage';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { getSetting } from '#session/codes';
import { current, drawable } from '#session/current';
import { isGoods, type Line, type Mode, modeOf, numberOf } from '../state/line';
import { lines } from '../state/lines';
import { preserved, uses } from '../state/screen';
import { barcodeAfter, freeBarcodes } from './counting';

/** What the user has said about numbers in this visit. */
export const numbering = drawable({
  /** The next tag of the lot. */
  tag: 1,
  /** The number before the one that he wants to go on with. */
  after: undefined as number | undefined,
});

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
    rclot === preserved.rclot && rctag === preserved.rctag ? rcno : [],
  );

/** Where the numbers of new actual lines begin, if not after the highest in use. One that was scanned stands on the piece. */
export function wantedNumbers({ startNo }: InventoryAddWrapper): InventoryAddWrapper {
  if (isInLot()) return { forceNo: numbering.tag, numList: tagsOfLot() };
  if (startNo || numbering.after === undefined) return {};
  const numList = isRunning() && isUniqueInJob() ? linesOf('A').flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: numbering.after, numList };
}

/** Counts on once lines are stored: a failed add uses up no number. */
export function noteNumbers(last: Pick<Line, 'rcno' | 'rctype'>): void {
  if (isInLot()) Object.assign(numbering, { tag: numberOf(last) + 1, after: undefined });
  else if (numbering.after !== undefined && last.rctype !== 'Vehicle')
    numbering.after = isRunning() ? numberOf(last) || numbering.after : undefined;
}

/** With its labels the next go on; in an older one they are merely put right. */
export const isNewest = (id = 0): boolean => lines.all().every(({ tableID }) => tableID <= id);

/** One label of the roll for each new line. */
export function nextBarcodes(count: number, mode: Mode): string[] {
  if (!uses.barcodes() || !preserved.rcbarcode) return [];
  return freeBarcodes(preserved.rcbarcode, count, new Set(linesOf(mode).map(({ rcbarcode }) => rcbarcode)));
}

const KEY = 'labels';

/** For `loadLabels`, also when the app has ended meanwhile. */
export const keepLabels = (): void =>
  storage.set(KEY, JSON.stringify({ job: current.removal.rnumber, ...labelsNow(), after: undefined }));

/** New pieces go on with the labels that this phone last had on the job, or else with those of its latest pieces. */
export function loadLabels(): void {
  const { job, tag, ...kept } = JSON.parse(storage.get(KEY) ?? '{}');
  if (job === current.removal.rnumber && (kept.rclot || kept.rcbarcode)) {
    numbering.tag = tag;
    Object.assign(preserved, kept);
    return;
  }
  const latest = linesOf('A')
    .filter(isGoods)
    .sort((one, other) => other.tableID - one.tableID);
  const piece = latest.find(({ rclot }) => rclot);
  if (piece) {
    numbering.tag = numberOf(piece) + 1;
    Object.assign(preserved, { rclot: piece.rclot, rctag: piece.rctag || preserved.rctag });
  }
  const barcodes = latest.map(({ rcbarcode }) => barcodeAfter(/^\d*/.exec(rcbarcode)?.[0] ?? ''));
  preserved.rcbarcode = barcodes.find(Boolean) ?? preserved.rcbarcode;
}
