import { storage } from '#device/storage';
import { isNumberUniqueInJob } from '#records/items/adding/itemNumbers';
import type { InventoryAddWrapper } from '#records/items/adding/itemRequest';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import { isFurnitureOrPacking, itemNumberOf, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventorySettings } from '../state/screen';

/** With these, new pieces go on. */
export const nextLabels = createState({
  rclot: '',
  rctag: '',
  /** The next tag of the lot. */
  tag: 1,
  /** The next label of the roll, on whichever customer's piece the last one was stuck. */
  rcbarcode: '',
  /** The number before the one that the user wants to go on with in this visit. */
  startAfter: undefined as number | undefined,
});

export type NextLabels = typeof nextLabels;

/** Labels that an add has used are the next ones again, unless the user has gone on with others since. */
export function restoreLabels(before: NextLabels, used: NextLabels): void {
  if (Object.entries(used).every(([name, value]) => nextLabels[name as keyof NextLabels] === value))
    Object.assign(nextLabels, before);
}

const actualLines = (): Line[] => lines.all().filter((line) => modeOf(line) === 'A');
const isRunning = (): boolean => getSetting('AllowRunningNumberFromStartingNumber').check('yes');
const isInLot = (): boolean => inventorySettings.hasLots() && !!nextLabels.rclot;

const tagsOfLot = (): string[] =>
  actualLines().flatMap(({ rclot, rctag, rcno }) =>
    rclot === nextLabels.rclot && rctag === nextLabels.rctag ? rcno : [],
  );

/** Where the numbers of new actual lines begin, if not after the highest in use. One that was scanned stands on the piece. */
export function getNumberOptions({ startNo }: InventoryAddWrapper): InventoryAddWrapper {
  if (isInLot()) return { forceNo: nextLabels.tag, numList: tagsOfLot() };
  if (startNo || nextLabels.startAfter === undefined) return {};
  const numList = isRunning() && isNumberUniqueInJob() ? actualLines().flatMap(({ rcno }) => rcno || []) : [];
  return { startManual: 'Y', startNo: nextLabels.startAfter, numList };
}

/** Counts on once lines are stored: a failed add uses up no number. */
export function advanceNumbers(last: Pick<Line, 'rcno' | 'rctype'>): void {
  if (isInLot()) Object.assign(nextLabels, { tag: itemNumberOf(last) + 1, startAfter: undefined });
  else if (nextLabels.startAfter !== undefined && last.rctype !== 'Vehicle')
    nextLabels.startAfter = isRunning() ? itemNumberOf(last) || nextLabels.startAfter : undefined;
}

/** With its lot the next go on; in an older one it is merely put right. */
export const isNewestLine = (id = 0): boolean => lines.all().every(({ tableID }) => tableID <= id);

export const isDigits = (code: string): boolean => /^\d+$/.test(code);

/** The next label of a roll, as wide as this one; none after a code that is no number. */
export const incrementBarcode = (code: string): string =>
  isDigits(code) ? String(BigInt(code) + 1n).padStart(code.length, '0') : '';

/** So many labels of the roll from this one on, as far as it can be counted. */
function labelsFrom(code: string, count: number): string[] {
  const labels: string[] = [];
  for (let next = code; next && labels.length < count; next = incrementBarcode(next)) labels.push(next);
  return labels;
}

/** Read at once, as some may be in use. */
const AHEAD = 20;

/** One label of the roll for each new line, past those that stand on any piece here. */
export async function findFreeBarcodes(count: number): Promise<string[]> {
  const free: string[] = [];
  let next = inventorySettings.hasBarcodes() ? nextLabels.rcbarcode : '';
  while (next && free.length < count) {
    const roll = labelsFrom(next, count + AHEAD);
    const found = await remcost.get([{ name: 'rcbarcode', op: 'in', val: roll }], { fields: ['rcbarcode'] });
    const taken = new Set(found.map(({ rcbarcode }) => rcbarcode));
    free.push(...roll.filter((label) => !taken.has(label)));
    next = incrementBarcode(roll.at(-1) ?? '');
  }
  return free.slice(0, count);
}

const KEY = 'labels';

/** For `loadLabels`, also when the app has ended meanwhile. */
export const saveLabels = (): void =>
  storage.set(KEY, JSON.stringify({ job: current.removal.rnumber, ...nextLabels, startAfter: undefined }));

/**
 * The roll goes on where this phone has left it. A lot is one job's: it goes on with the tags that this phone last had
 * there, or else with those of the latest piece. Where the pieces have none, the last customer's ends.
 */
export function loadLabels(): void {
  const { job, rcbarcode = '', ...lot } = JSON.parse(storage.get(KEY) ?? '{}');
  nextLabels.rcbarcode = rcbarcode;
  if (job === current.removal.rnumber && lot.rclot) return void Object.assign(nextLabels, lot);
  const pieces = actualLines().filter(isFurnitureOrPacking);
  const [piece] = pieces.filter(({ rclot }) => rclot).sort((one, other) => other.tableID - one.tableID);
  if (piece)
    Object.assign(nextLabels, {
      rclot: piece.rclot,
      rctag: piece.rctag || nextLabels.rctag,
      tag: itemNumberOf(piece) + 1,
    });
  else if (pieces.length) Object.assign(nextLabels, { rclot: '', rctag: '' });
}
