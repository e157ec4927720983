import type { JobLine } from '#database/rows';
import { isDelivery } from '#records/diary/entryKind';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { formatItemDate } from '../itemDates';
import { jobLineTable } from '../remcostTable';
import { checkResultColumns, columnsOfCheck, splitCheckNames } from './checkColumns';
import { previousLocations } from './previousLocations';
import { problemTypes } from './problemTypes';

declare module '#session/events' {
  interface AppEvents {
    /**
     * An item was checked off, and the company has a separate inventory check for each diary entry. The listener stores
     * the result of the item at the entry.
     */
    itemCheckedAtEntry: CheckOffRequest;
  }
}

/** What the crew has noted for an item in an inventory check, such as Loading. */
export interface CheckOffRequest {
  /** The row ID of the item. */
  id: number | string;
  /** "Y" if the item was already ticked. The tick is then taken back. */
  checked?: string;
  location?: string;
  /** "Y" reports the problem, and "N" says that it is solved. */
  missing?: string;
  notdelivered?: string;
  notcollected?: string;
}

/**
 * The inventory check that the crew is doing, such as Loading. The defaults are the current user and the current time.
 */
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

type PartialLine = Partial<JobLine>;

/**
 * The problems that the crew can report for an item, each with the notes that the app adds to the item. `note` is for a
 * reported problem, such as "Item missing", and `solvedNote` is for a solved one, such as "Item found".
 */
const problemsWithNotes = problemTypes.map(({ name, solvedName, ...problem }) => ({
  ...problem,
  note: `Item ${name.toLowerCase()}`,
  solvedNote: `Item ${solvedName.toLowerCase()}`,
}));

const allNotes = problemsWithNotes.flatMap(({ note, solvedNote }) => [note, solvedNote]);

/** Matches the start of a note that the app has added, such as "Item missing on Check Type: Loading". */
const APP_NOTE = new RegExp(`^(${allNotes.join('|')}) on Check Type: `);

/**
 * Returns what the crew has written about an item in an inventory check, without the notes that the app has added
 * there, such as "Item missing on Check Type: Loading".
 */
export const notesOfCrew = (comment: string): string =>
  comment
    .split('\n')
    .filter((line) => !APP_NOTE.test(line))
    .join('\n');

/** Returns the name of an inventory check, such as "Loading", by its number (`num`) in the list of all names. */
const nameOfCheck = ({ num: checkNumber, typeAll: checkNames }: ActiveCheck): string =>
  checkNames?.split(',')[Number(checkNumber || 1) - 1] ?? '';

/**
 * Returns the problems of an item that the crew reports or solves with this request, such as "missing". The flag of
 * such a problem isn't empty in the request (`isValid`): it is "Y" or "N".
 */
const problemsInRequest = (request: CheckOffRequest) =>
  problemsWithNotes.filter(({ flag }) => varcheck.isValid(request[flag]));

/**
 * Returns the columns of an item that store whether it has a problem. For example, `rcmissing` is "Y" if the crew
 * reports the item as missing, and "N" if they have found it again.
 */
const createProblemChange = (request: CheckOffRequest): PartialLine =>
  Object.fromEntries(problemsInRequest(request).map(({ flag, column }) => [column, request[flag]]));

/**
 * Returns the new comment on an item in an inventory check. For each problem that the crew reports or solves, the app
 * adds a note, such as "Item missing on Check Type: Loading". These replace the earlier notes of the app in the same
 * check. The text that the crew has written stays.
 */
function createComment(request: CheckOffRequest, check: ActiveCheck, previousComment = ''): string {
  const withCheckName = (note: string) => `${note} on Check Type: ${nameOfCheck(check)}`;
  const replacedNotes = allNotes.map(withCheckName);
  const remainingLines = previousComment.split('\n').filter((line) => !replacedNotes.includes(line));
  const newNotes = problemsInRequest(request).map(({ flag, note, solvedNote }) => {
    const isReported = request[flag] === 'Y';
    return withCheckName(isReported ? note : solvedNote);
  });
  return [check.comment, ...remainingLines, ...newNotes].filter(Boolean).join('\n');
}

/**
 * Returns the columns with the new result of an item in an inventory check, such as Loading. The result is "Y" for
 * found, "N" for a tick that was taken back, or the letter of a reported problem, such as "M" for missing. The caller
 * can also give the letter in `check.checked`.
 */
function createResultChange({ request, isTicked, check = {} }: ItemCheck, itemBefore: PartialLine): PartialLine {
  const columns = columnsOfCheck(Number(check.num || 1));
  const reportedProblem = problemsWithNotes.find(({ flag }) => request[flag] === 'Y');
  const result = reportedProblem?.letter ?? (check.checked || (isTicked ? 'Y' : 'N'));
  const location = request.location ?? '';
  const comment = createComment(request, check, itemBefore[columns.comment]);
  return {
    [columns.result]: result,
    [columns.location]: location,
    [columns.by]: check.by || current.user.ccode,
    [columns.date]: check.date || formatItemDate(),
    [columns.dateISO]: check.dateISO || dates.toIso(),
    [columns.time]: check.time || dates.toLongTime(),
    ...(comment !== itemBefore[columns.comment] && { [columns.comment]: comment }),
    ...(check.typeAll && { rcmarktypeall: check.typeAll }),
  };
}

/**
 * Returns the number of the last inventory check in which an item was found ("Y"), such as 2 for the second check of
 * the job. Returns 0 if the item was never found. The item is at the location of this check.
 */
export const numberOfLastCheckWithTick = (item: PartialLine): number =>
  checkResultColumns.findLastIndex((resultColumn) => item[resultColumn] === 'Y') + 1;

/**
 * Returns the name of the last inventory check in which an item was found, such as "Loading". To refer to a check
 * later, use its name, because its number may change.
 */
export const nameOfLastCheckWithTick = (item: PartialLine): string =>
  splitCheckNames(item.rcmarktypeall)[numberOfLastCheckWithTick(item) - 1] ?? '';

/** Returns the location that was entered for an item in an inventory check. */
const locationInCheck = (item: PartialLine, checkNumber: number): string =>
  item[columnsOfCheck(checkNumber).location] ?? '';

/**
 * Returns the new location of an item that was found in an inventory check, if the crew hasn't entered a location.
 * After a delivery, the location becomes empty, because the item has left the warehouse. Otherwise returns undefined:
 * the item stays where it is.
 *
 * It is a delivery if the name of the check begins with "Deliver" (and isn't "Ready for delivery"), or if the current
 * diary entry is a delivery. Pass false for `isAtCurrentEntry` if the item was found at another diary entry.
 */
export function defaultLocationAfterTick(checkName: string, isAtCurrentEntry = true): string | undefined {
  const isDelivered = /^deliver/i.test(checkName) || (isAtCurrentEntry && isDelivery(current.diary));
  return isDelivered ? '' : undefined;
}

/**
 * Returns the location of the last inventory check in which the item was ticked, which means that it was found (result
 * "Y"), and a location was entered.
 */
const lastFoundLocation = (item: PartialLine): string | undefined =>
  checkResultColumns
    .flatMap((resultColumn, index) => (item[resultColumn] === 'Y' && locationInCheck(item, index + 1)) || [])
    .at(-1);

/**
 * Returns the change of an item's location after its results in the inventory checks have changed. An item that was
 * found gets the location of the check. If the user removes the last tick, the item returns to its previous location.
 *
 * The location doesn't change if the item was moved after the tick, or if its previous location is unknown.
 */
export function createLocationChange(itemBefore: PartialLine, item: PartialLine): PartialLine {
  const lastCheck = numberOfLastCheckWithTick(item);
  const lastCheckBefore = numberOfLastCheckWithTick(itemBefore);
  const locationBefore = locationInCheck(itemBefore, lastCheckBefore);
  const isTickRemoved = lastCheck < lastCheckBefore;
  let newLocation: string | undefined;
  if (isTickRemoved) {
    const wasMovedSince = (itemBefore.rclocation ?? '') !== locationBefore;
    if (wasMovedSince) return {};
    newLocation = previousLocations.get(itemBefore, nameOfLastCheckWithTick(itemBefore)) ?? lastFoundLocation(item);
  } else {
    const isUnchanged = lastCheck === lastCheckBefore && locationInCheck(item, lastCheck) === locationBefore;
    if (isUnchanged) return {};
    newLocation = locationInCheck(item, lastCheck) || defaultLocationAfterTick(nameOfLastCheckWithTick(item));
  }
  return newLocation === undefined ? {} : { rclocation: newLocation };
}

/** Tells the crew that ticks could not be saved. The page has already shown these items as found. */
export function showTicksNotSaved(error: unknown): void {
  jobLineTable.err(error);
  events.emit('notice', {
    title: 'Not Saved',
    text: 'The last items could not be saved. Please check them off again.',
  });
}

/** The new result of an item in an inventory check, such as Loading. */
export interface ItemCheck {
  request: Omit<CheckOffRequest, 'checked'>;
  /** Whether the item is ticked now. If not, its tick is taken back. */
  isTicked: boolean;
  check?: ActiveCheck;
  /** The item that the page shows. It is changed immediately, and changed back if saving fails. */
  dataItem?: PartialLine;
  /** The item as it is stored, if no page shows it. */
  storedItem?: PartialLine;
}

/**
 * Returns the row to save for an item that was checked off in an inventory check. Also updates the item on the page
 * (`dataItem`) immediately, because the crew doesn't wait until it is saved.
 */
function applyItemCheck(itemCheck: ItemCheck): PartialLine {
  const { request, dataItem: shownItem, storedItem = shownItem ?? {} } = itemCheck;
  const { rnumber: jobNumber } = current.removal;
  const row = {
    tableID: Number(request.id),
    ...(jobNumber && { rpidnumber: jobNumber }),
    ...createProblemChange(request),
  };
  // If the company has a separate check for each diary entry, the result is stored at the entry, and not in the item.
  const hasCheckPerDiaryEntry = isSettingOn('SingleCheckOffByDiary');
  if (hasCheckPerDiaryEntry) return row;
  Object.assign(row, createResultChange(itemCheck, storedItem));
  Object.assign(row, createLocationChange(storedItem, { ...storedItem, ...row }));
  if (shownItem) Object.assign(shownItem, row);
  return row;
}

/**
 * Marks the person and the location of a tick as entered by the user (`_enteredColumns`). Otherwise these columns would
 * not be sent if the app has already filled in the same values for the check.
 */
const withEnteredColumns = (row: PartialLine) => ({
  ...row,
  _enteredColumns: (Object.keys(row) as (keyof JobLine)[]).filter((column) => /^rcmark(by|location)/.test(column)),
});

/**
 * Saves the results of several items in an inventory check, such as Loading. The page shows the results immediately in
 * its items (`dataItem`). If saving fails, no result is saved, and the page shows the previous ones again.
 *
 * Returns the changed rows, and a promise that resolves when they are saved.
 */
export function mark(itemChecks: readonly ItemCheck[]): { rows: PartialLine[]; saved: Promise<unknown> } {
  const itemsBefore = itemChecks.map(({ dataItem, storedItem }) => ({ ...(dataItem ?? storedItem) }));
  const rows = itemChecks.map(applyItemCheck);
  const checkName = nameOfCheck(itemChecks[0]?.check ?? {});
  /** Returns how far the last check in which an item was found has changed: above 0 if the item was ticked now. */
  const getTickChange = (itemBefore: PartialLine, index: number) =>
    numberOfLastCheckWithTick({ ...itemBefore, ...rows[index] }) - numberOfLastCheckWithTick(itemBefore);
  const newlyTickedItems = itemsBefore.filter((item, index) => getTickChange(item, index) > 0);
  // Remember where these items were. They return there if the user takes the tick back.
  previousLocations.keep(newlyTickedItems, checkName);
  const saved = jobLineTable.save(rows.map(withEnteredColumns)).catch((error) => {
    for (const [index, { dataItem: shownItem }] of itemChecks.entries())
      if (shownItem) Object.assign(shownItem, itemsBefore[index]);
    throw error;
  });
  const forgetLocations = () => {
    const untickedItems = itemsBefore.filter((item, index) => getTickChange(item, index) < 0);
    previousLocations.forget(untickedItems, checkName);
  };
  saved.then(forgetLocations, () => {});
  return { rows, saved };
}

/**
 * Saves the result of one item in an inventory check, such as Loading, and returns the changed row. `request.checked`
 * is the result before the tap, so "Y" removes the tick. `dataItem` is the item that the page shows. With `fast`,
 * doesn't wait until the row is saved.
 */
export async function checked(
  request: CheckOffRequest,
  check: ActiveCheck = {},
  fast = false,
  { dataItem }: { dataItem?: PartialLine } = {},
): Promise<PartialLine> {
  const hasCheckPerDiaryEntry = isSettingOn('SingleCheckOffByDiary');
  if (hasCheckPerDiaryEntry) events.emit('itemCheckedAtEntry', request);
  const [storedItem] = dataItem ? [dataItem] : await jobLineTable.getByTid(request.id);
  const isTicked = request.checked !== 'Y';
  const { rows, saved } = mark([{ request, isTicked, check, dataItem, storedItem }]);
  if (fast) saved.catch(showTicksNotSaved);
  else await saved;
  return rows[0] as PartialLine;
}
