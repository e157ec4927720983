import type { Remcost } from '#database/rows';
import { isDelivery } from '#records/diary/entryKind';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { formatItemDate } from '../itemDates';
import { remcostTable } from '../remcostTable';
import { checkResultColumns, columnsOfCheck, splitCheckNames } from './checkColumns';
import { previousLocations } from './previousLocations';
import { problemTypes } from './problemTypes';

declare module '#session/events' {
  interface AppEvents {
    /** An item was checked off, and the office has a separate check for each diary entry: update its result there. */
    itemCheckedAtEntry: CheckOffRequest;
  }
}

/** What the crew has found out about an item. */
export interface CheckOffRequest {
  /** The row id of the item. */
  id: number | string;
  /** "Y" if the item was ticked before the tap. The tap then takes the tick back. */
  checked?: string;
  location?: string;
  /** "Y" reports the problem, and "N" says that it is solved. */
  missing?: string;
  notdelivered?: string;
  notcollected?: string;
}

/** The check that the crew is working on. The user, date and time of now are used for those that are left out. */
export interface ActiveCheck {
  /** The number of the check, from 1 to 10. */
  num?: number | string;
  /** The names of all checks of the job, with commas between. */
  typeAll?: string;
  checked?: string;
  by?: string;
  date?: string;
  dateISO?: string;
  time?: string;
  comment?: string;
}

type PartialLine = Partial<Remcost>;

/** The problems with the notes that the app adds to an item, such as "Item missing" and "Item found". */
const problemsWithNotes = problemTypes.map(({ name, solvedName, ...problem }) => ({
  ...problem,
  note: `Item ${name.toLowerCase()}`,
  solvedNote: `Item ${solvedName.toLowerCase()}`,
}));

const allNotes = problemsWithNotes.flatMap(({ note, solvedNote }) => [note, solvedNote]);

/** Matches the start of a note that the app has added, such as "Item missing on Check Type: Loading". */
const APP_NOTE = new RegExp(`^(${allNotes.join('|')}) on Check Type: `);

/** Returns what the crew has written in the comment of a check, without the notes that the app has added. */
export const notesOfCrew = (comment: string): string =>
  comment
    .split('\n')
    .filter((line) => !APP_NOTE.test(line))
    .join('\n');

const nameOfCheck = ({ num, typeAll }: ActiveCheck): string => typeAll?.split(',')[Number(num || 1) - 1] ?? '';

/** Returns the problems that the request either reports or solves. */
const problemsInRequest = (request: CheckOffRequest) =>
  problemsWithNotes.filter(({ flag }) => varcheck.isValid(request[flag]));

/** Returns the item's columns for the reported problems, such as "Y" in `rcmissing`. */
const createProblemChange = (request: CheckOffRequest): PartialLine =>
  Object.fromEntries(problemsInRequest(request).map(({ flag, column }) => [column, request[flag]]));

/**
 * Returns the new comment for an item in a check. The text that the crew has written stays. The notes that the app has
 * added in the same check are replaced by the new ones.
 */
function createComment(request: CheckOffRequest, check: ActiveCheck, previousComment = ''): string {
  const withCheckName = (note: string) => `${note} on Check Type: ${nameOfCheck(check)}`;
  const replacedNotes = allNotes.map(withCheckName);
  const remainingLines = previousComment.split('\n').filter((line) => !replacedNotes.includes(line));
  const newNotes = problemsInRequest(request).map(({ flag, note, solvedNote }) =>
    withCheckName(request[flag] === 'Y' ? note : solvedNote),
  );
  return [check.comment, ...remainingLines, ...newNotes].filter(Boolean).join('\n');
}

/**
 * Returns the columns with the result of an item in a check. The result is "Y" for found, "N" for a tick that was taken
 * back, or the letter of a problem.
 */
function createResultChange({ request, isTicked, check = {} }: ItemCheck, lineBefore: PartialLine): PartialLine {
  const columns = columnsOfCheck(Number(check.num || 1));
  const reportedProblem = problemsWithNotes.find(({ flag }) => request[flag] === 'Y');
  const result = reportedProblem?.letter ?? (check.checked || (isTicked ? 'Y' : 'N'));
  const location = request.location ?? '';
  const comment = createComment(request, check, lineBefore[columns.comment]);
  return {
    [columns.result]: result,
    [columns.location]: location,
    [columns.by]: check.by || current.user.ccode,
    [columns.date]: check.date || formatItemDate(),
    [columns.dateISO]: check.dateISO || dates.toIso(),
    [columns.time]: check.time || dates.toLongTime(),
    ...(comment !== lineBefore[columns.comment] && { [columns.comment]: comment }),
    ...(check.typeAll && { rcmarktypeall: check.typeAll }),
  };
}

/** Returns the number of the last check that has found the item, or 0. The item is at the location of this check. */
export const lastCheckWithTick = (line: PartialLine): number =>
  checkResultColumns.findLastIndex((resultColumn) => line[resultColumn] === 'Y') + 1;

/** Returns the name of this check. Use the name to remember a check, because its number may change. */
export const nameOfLastCheckWithTick = (line: PartialLine): string =>
  splitCheckNames(line.rcmarktypeall)[lastCheckWithTick(line) - 1] ?? '';

const locationInCheck = (line: PartialLine, checkNumber: number): string =>
  line[columnsOfCheck(checkNumber).location] ?? '';

/**
 * Returns the new location of an item that was found in a check without a location. A delivered item has left the
 * store, so its location becomes empty. Any other item stays where it is, and undefined is returned. A check called
 * "Ready for delivery" delivers nothing by itself, but the current diary entry may be a delivery.
 */
export const defaultLocationAfterTick = (checkName: string, isAtCurrentEntry = true): string | undefined =>
  /^deliver/i.test(checkName) || (isAtCurrentEntry && isDelivery(current.diary)) ? '' : undefined;

/** Returns the location of the last check that has found the item and has a location. */
const locationOfLastTick = (line: PartialLine): string | undefined =>
  checkResultColumns
    .flatMap((resultColumn, index) => (line[resultColumn] === 'Y' && locationInCheck(line, index + 1)) || [])
    .at(-1);

/**
 * Returns the change of an item's location after its check results have changed. A new tick brings the item to the
 * location of the check. If the last tick was taken back, the item returns to its previous location. It stays where it
 * is if it was moved since the tick, or if the previous location isn't known on this device.
 */
export function createLocationChange(lineBefore: PartialLine, line: PartialLine): PartialLine {
  const lastTick = lastCheckWithTick(line);
  const lastTickBefore = lastCheckWithTick(lineBefore);
  const locationBefore = locationInCheck(lineBefore, lastTickBefore);
  let newLocation: string | undefined;
  if (lastTick < lastTickBefore) {
    const wasMovedSince = (lineBefore.rclocation ?? '') !== locationBefore;
    if (wasMovedSince) return {};
    newLocation = previousLocations.get(lineBefore, nameOfLastCheckWithTick(lineBefore)) ?? locationOfLastTick(line);
  } else {
    const isUnchanged = lastTick === lastTickBefore && locationInCheck(line, lastTick) === locationBefore;
    if (isUnchanged) return {};
    newLocation = locationInCheck(line, lastTick) || defaultLocationAfterTick(nameOfLastCheckWithTick(line));
  }
  return newLocation === undefined ? {} : { rclocation: newLocation };
}

/** Tells the crew that ticks could not be saved. They are already at the next item, and think that these are done. */
export function showTicksNotSaved(error: unknown): void {
  remcostTable.err(error);
  events.emit('notice', {
    title: 'Not Saved',
    text: 'The last items could not be saved. Please check them off again.',
  });
}

export interface ItemCheck {
  request: Omit<CheckOffRequest, 'checked'>;
  /** Whether the item is ticked now. If not, its tick is taken back. */
  isTicked: boolean;
  check?: ActiveCheck;
  /** The item as the screen shows it. It is changed at once, and changed back if it can't be saved. */
  dataItem?: PartialLine;
  /** The item as it is stored, if no screen shows it. */
  storedItem?: PartialLine;
}

/** Returns the row to save for a checked item, and already changes the item on the screen. */
function applyItemCheck(itemCheck: ItemCheck): PartialLine {
  const { request, dataItem, storedItem = dataItem ?? {} } = itemCheck;
  const { rnumber } = current.removal;
  const row = { tableID: Number(request.id), ...(rnumber && { rpidnumber: rnumber }), ...createProblemChange(request) };
  // With a separate check for each diary entry, the result is stored there and not in the item.
  if (isSettingOn('SingleCheckOffByDiary')) return row;
  Object.assign(row, createResultChange(itemCheck, storedItem));
  Object.assign(row, createLocationChange(storedItem, { ...storedItem, ...row }));
  if (dataItem) Object.assign(dataItem, row);
  return row;
}

/**
 * Adds that the person and the location of a tick were entered by the user. Otherwise they would count as unchanged if
 * the check has already filled in the same values.
 */
const withEnteredColumns = (row: PartialLine) => ({
  ...row,
  _enteredColumns: (Object.keys(row) as (keyof Remcost)[]).filter((column) => /^rcmark(by|location)/.test(column)),
});

/**
 * Saves the results of several items in a check: all of them, or none if that fails. Returns the rows at once, while
 * they are still being saved.
 */
export function mark(itemChecks: readonly ItemCheck[]): { rows: PartialLine[]; saved: Promise<unknown> } {
  const linesBefore = itemChecks.map(({ dataItem, storedItem }) => ({ ...(dataItem ?? storedItem) }));
  const rows = itemChecks.map(applyItemCheck);
  const checkName = nameOfCheck(itemChecks[0]?.check ?? {});
  /** Returns the items of which the last tick is now in a later check (1) or in an earlier one (-1). */
  const findLinesByTickChange = (direction: 1 | -1) =>
    linesBefore.filter((line, index) => {
      const tickChange = lastCheckWithTick({ ...line, ...rows[index] }) - lastCheckWithTick(line);
      return Math.sign(tickChange) === direction;
    });
  previousLocations.keep(findLinesByTickChange(1), checkName);
  const saved = remcostTable.save(rows.map(withEnteredColumns)).catch((error) => {
    for (const [index, { dataItem }] of itemChecks.entries()) if (dataItem) Object.assign(dataItem, linesBefore[index]);
    throw error;
  });
  saved.then(
    () => previousLocations.forget(findLinesByTickChange(-1), checkName),
    () => {},
  );
  return { rows, saved };
}

/**
 * Saves the result of one item in a check, and returns the saved row. With `fast`, the row is returned while it is
 * still being saved.
 */
export async function checked(
  request: CheckOffRequest,
  check: ActiveCheck = {},
  fast = false,
  { dataItem }: { dataItem?: PartialLine } = {},
): Promise<PartialLine> {
  if (isSettingOn('SingleCheckOffByDiary')) events.emit('itemCheckedAtEntry', request);
  const [stored] = dataItem ? [dataItem] : await remcostTable.getByTid(request.id);
  const { rows, saved } = mark([{ request, isTicked: request.checked !== 'Y', check, dataItem, storedItem: stored }]);
  if (fast) saved.catch(showTicksNotSaved);
  else await saved;
  return rows[0] as PartialLine;
}
