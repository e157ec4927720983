import { storage } from '#device/storage';
import { isUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { current, drawable } from '#session/current';
import { isGoods, type Line, modeOf, numberOf } from '../state/line';
import { lines } from '../state/lines';
import { uses } from '../state/screen';

/** With these, new pieces go on. */
export const labels = drawable({
  rclot: '',
  rctag: '',
  /** The next tag of the lot. */
  tag: 1,
  /** The next label of the roll, on whichever customer's piece the last one was stuck. */
  rcbarcode: '',
  /** The number before the one that the user wants to go on with in this visit. */
  after: undefined as number | undefined,
});

export type Labels = typeof labels;

/** Labels that an add has used are the next ones again, unless the user has gone on with others since. */
export function giveBack(before: Labels, used: Labels): void {
  if (Object.entries(used).every(([name, value]) => labels[name as keyof Labels] === value))
    Object.assign(labels, before);
}

const actualLines = (): Line[] => lines.all().filter((line) => modeOf(line) === 'A');
const isRunning = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isInLot = (): boolean => uses.lots() && !!labels.rclot;

const tagsOfLot = (): string[] =>
  actualLines().flatMap(({ rclot, rctag, rcno }) => (rclot === labels.rclot && rctag === labels.rctag ? rcno : []));

/** Where the numbers of new actual lines begin, if not after the highest in use. One that was scanned stands on the piece. */
export function wantedNumbers({ startNo }: InventoryAddWrapper): InventoryAddWrapper {
  if (isInLot()) return { forceNo: labels.tag, numList: tagsOfLot() };
  if (startNo || labels.after === undefined) return {};
  const numList = isRunning() && isUniqueInJob() ? actualLines().flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: labels.after, numList };
}

/** Counts on once lines are stored: a failed add uses up no number. */
export function noteNumbers(last: Pick<Line, 'rcno' | 'rctype'>): void {
  if (isInLot()) Object.assign(labels, { tag: numberOf(last) + 1, after: undefined });
  else if (labels.after !== undefined && last.rctype !== 'Vehicle')
    labels.after = isRunning() ? numberOf(last) || labels.after : undefined;
}

/** With its lot the next go on; in an older one it is merely put right. */
export const isNewest = (id = 0): boolean => lines.all().every(({ tableID }) => tableID <= id);

export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** The next label of a roll, as wide as this one; none after a code that is no number. */
export const barcodeAfter = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** So many labels of the roll from this one on, as far as it can be counted. */
function labelsFrom(code: string, count: number): string[] {
  const labels: string[] = [];
  for (let next = code; next && labels.length < count; next = barcodeAfter(next)) labels.push(next);
  return labels;
}

/** Read at once, as some may be in use. */
const AHEAD = 20;

/** One label of the roll for each new line, past those that stand on any piece here. */
export async function nextBarcodes(count: number): Promise<string[]> {
  const free: string[] = [];
  let next = uses.barcodes() ? labels.rcbarcode : '';
  while (next && free.length < count) {
    const roll = labelsFrom(next, count + AHEAD);
    const found = await remcost.get([{ name: 'rcbarcode', op: 'in', val: roll }], { fields: ['rcbarcode'] });
    const taken = new Set(found.map(({ rcbarcode }) => rcbarcode));
    free.push(...roll.filter((label) => !taken.has(label)));
    next = barcodeAfter(roll.at(-1) ?? '');
  }
  return free.slice(0, count);
}

const KEY = 'labels';

/** For `loadLabels`, also when the app has ended meanwhile. */
export const keepLabels = (): void =>
  storage.set(KEY, JSON.stringify({ job: current.removal.rnumber, ...labels, after: undefined }));

/**
 * The roll goes on where this phone has left it. A lot is one job's: it goes on with the tags that this phone last had
 * there, or else with those of the latest piece. Where the pieces have none, the last customer's ends.
 */
export function loadLabels(): void {
  const { job, rcbarcode = '', ...lot } = JSON.parse(storage.get(KEY) ?? '{}');
  labels.rcbarcode = rcbarcode;
  if (job === current.removal.rnumber && lot.rclot) return void Object.assign(labels, lot);
  const pieces = actualLines().filter(isGoods);
  const [piece] = pieces.filter(({ rclot }) => rclot).sort((one, other) => other.tableID - one.tableID);
  if (piece)
    Object.assign(labels, { rclot: piece.rclot, rctag: piece.rctag || labels.rctag, tag: numberOf(piece) + 1 });
  else if (pieces.length) Object.assign(labels, { rclot: '', rctag: '' });
}
