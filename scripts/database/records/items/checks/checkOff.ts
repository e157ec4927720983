import type { Remcost } from '#database/rows';
import { isDelivery } from '#records/diary/entryKind';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { formatItemDate } from '../itemDates';
import { remcostTable } from '../remcostTable';
import { columnsOfCheck, resultColumns, splitCheckNames } from './checkColumns';
import { previousLocations } from './previousLocations';
import { problemTypes } from './problemTypes';

declare module '#session/events' {
  interface AppEvents {
    /** A line was checked off where each visit keeps its own state: its status there has to follow. */
    itemCheckedAtEntry: CheckOffRequest;
  }
}

/** What the crew found out about a line. */
export interface CheckOffRequest {
  /** The line's row id. */
  id: number | string;
  /** "Y" when the line was checked off before the tap, which then takes that back. */
  checked?: string;
  location?: string;
  /** "Y" sets the flag, "N" clears it. */
  missing?: string;
  notdelivered?: string;
  notcollected?: string;
}

/** The check at work; what it leaves out is found out here. */
export interface ActiveCheck {
  /** Its place among the job's checks, from 1 to 10. */
  num?: number | string;
  /** The names of the job's checks, with commas between. */
  typeAll?: string;
  checked?: string;
  by?: string;
  date?: string;
  dateISO?: string;
  time?: string;
  comment?: string;
}

type Mark = Partial<Remcost>;

/** With the words in which the app notes each with the piece. */
const flags = problemTypes.map(({ name, remedy, ...trouble }) => ({
  ...trouble,
  set: `Item ${name.toLowerCase()}`,
  cleared: `Item ${remedy.toLowerCase()}`,
}));

const OWN_NOTE = new RegExp(`^(${flags.flatMap(({ set, cleared }) => [set, cleared]).join('|')}) on Check Type: `);

/** What the crew has written about a piece, without what the app notes there by itself. */
export const notesOfCrew = (comment: string): string =>
  comment
    .split('\n')
    .filter((line) => !OWN_NOTE.test(line))
    .join('\n');

const nameOf = ({ num, typeAll }: ActiveCheck): string => typeAll?.split(',')[Number(num || 1) - 1] ?? '';

const givenFlags = (request: CheckOffRequest) => flags.filter(({ flag }) => varcheck.isValid(request[flag]));

const flagColumns = (request: CheckOffRequest): Mark =>
  Object.fromEntries(givenFlags(request).map(({ flag, column }) => [column, request[flag]]));

/** What the crew has noted about the piece stays; only the app's own notes of this check make way for newer ones. */
function commentOf(request: CheckOffRequest, check: ActiveCheck, before = ''): string {
  const says = (what: string) => `${what} on Check Type: ${nameOf(check)}`;
  const own = flags.flatMap(({ set, cleared }) => [says(set), says(cleared)]);
  const typed = before.split('\n').filter((line) => !own.includes(line));
  const notes = givenFlags(request).map(({ flag, set, cleared }) => says(request[flag] === 'Y' ? set : cleared));
  return [check.comment, ...typed, ...notes].filter(Boolean).join('\n');
}

function markOf({ request, isTicked, check = {} }: ItemCheck, before: Mark): Mark {
  const n = Number(check.num || 1);
  const column = columnsOfCheck(n);
  const trouble = flags.find(({ flag }) => request[flag] === 'Y');
  const mark = trouble?.letter ?? (check.checked || (isTicked ? 'Y' : 'N'));
  const location = request.location ?? '';
  const comment = commentOf(request, check, before[column.comment]);
  return {
    [column.result]: mark,
    [column.location]: location,
    [column.by]: check.by || current.user.ccode,
    [column.date]: check.date || formatItemDate(),
    [column.dateISO]: check.dateISO || dates.toIso(),
    [column.time]: check.time || dates.toLongTime(),
    ...(comment !== before[column.comment] && { [column.comment]: comment }),
    ...(check.typeAll && { rcmarktypeall: check.typeAll }),
  };
}

/** The highest-numbered check that found the line, which is where that check has put it; 0 for none. */
export const lastCheckWithTick = (line: Mark): number => resultColumns.findLastIndex((off) => line[off] === 'Y') + 1;

/** The name of that check: its number changes with the others. */
export const nameOfLastCheckWithTick = (line: Mark): string =>
  splitCheckNames(line.rcmarktypeall)[lastCheckWithTick(line) - 1] ?? '';

const placeIn = (line: Mark, check: number): string => line[columnsOfCheck(check).location] ?? '';

/**
 * Where a check without a place has put a piece: nobody knows, but what is delivered is in the store no more. What is "Ready
 * for delivery" is still there, unless the visit itself delivers.
 */
export const locationWhenNoneNamed = (check: string, isOfVisit = true): string | undefined =>
  /^deliver/i.test(check) || (isOfVisit && isDelivery(current.diary)) ? '' : undefined;

/** Where the last of the checks that find the line has put it. */
const placeFound = (line: Mark): string | undefined =>
  resultColumns.flatMap((off, place) => (line[off] === 'Y' && placeIn(line, place + 1)) || []).at(-1);

/**
 * Where the line is by its marks. Once the last check that had found it does so no more, it is where it was before; if it
 * was brought elsewhere since, or nobody here knows the place before, as after a colleague's check, it stays.
 */
export function createLocationChange(before: Mark, line: Mark): Mark {
  const [found, last] = [lastCheckWithTick(line), lastCheckWithTick(before)];
  const isTakenBack = found < last;
  const isFound = found > last || placeIn(line, found) !== placeIn(before, last);
  if (isTakenBack ? (before.rclocation ?? '') !== placeIn(before, last) : !isFound) return {};
  const place = isTakenBack
    ? (previousLocations.get(before, nameOfLastCheckWithTick(before)) ?? placeFound(line))
    : placeIn(line, found) || locationWhenNoneNamed(nameOfLastCheckWithTick(line));
  return place === undefined ? {} : { rclocation: place };
}

/** The crew is at the next line already, and thinks this one done. */
export function showNotSaved(error: unknown): void {
  remcostTable.err(error);
  events.emit('notice', {
    title: 'Not Saved',
    text: 'The last items could not be saved. Please check them off again.',
  });
}

export interface ItemCheck {
  request: Omit<CheckOffRequest, 'checked'>;
  /** Whether the line is checked off, or that taken back. */
  isTicked: boolean;
  check?: ActiveCheck;
  /** The line on display: it follows at once, and goes back when the write fails. */
  dataItem?: Mark;
  /** The line as it is stored, where none is on display. */
  stored?: Mark;
}

function rowOf(marking: ItemCheck): Mark {
  const { request, dataItem, stored = dataItem ?? {} } = marking;
  const { rnumber } = current.removal;
  const row = { tableID: Number(request.id), ...(rnumber && { rpidnumber: rnumber }), ...flagColumns(request) };
  if (isSettingOn('SingleCheckOffByDiary')) return row;
  Object.assign(row, markOf(marking, stored));
  Object.assign(row, createLocationChange(stored, { ...stored, ...row }));
  if (dataItem) Object.assign(dataItem, row);
  return row;
}

/** Who has found a piece, and where, is said with its tick, also when the check has named the same before. */
const asEntered = (row: Mark) => ({
  ...row,
  _enteredColumns: (Object.keys(row) as (keyof Remcost)[]).filter((column) => /^rcmark(by|location)/.test(column)),
});

/** Marks lines in one write: all or none. Answers at once what is being written. */
export function mark(markings: readonly ItemCheck[]): { rows: Mark[]; saved: Promise<unknown> } {
  const before = markings.map(({ dataItem, stored }) => ({ ...(dataItem ?? stored) }));
  const rows = markings.map(rowOf);
  const check = nameOf(markings[0]?.check ?? {});
  /** What one check more has found now (1), or one less (-1). */
  const moved = (way: number) =>
    before.filter(
      (line, at) => Math.sign(lastCheckWithTick({ ...line, ...rows[at] }) - lastCheckWithTick(line)) === way,
    );
  previousLocations.keep(moved(1), check);
  const saved = remcostTable.save(rows.map(asEntered)).catch((error) => {
    for (const [place, { dataItem }] of markings.entries()) if (dataItem) Object.assign(dataItem, before[place]);
    throw error;
  });
  saved.then(
    () => previousLocations.forget(moved(-1), check),
    () => {},
  );
  return { rows, saved };
}

/** Marks one line. Answers what was written; in a hurry (`fast`) as soon as the save is under way. */
export async function checked(
  request: CheckOffRequest,
  check: ActiveCheck = {},
  fast = false,
  { dataItem }: { dataItem?: Mark } = {},
): Promise<Mark> {
  if (isSettingOn('SingleCheckOffByDiary')) events.emit('itemCheckedAtEntry', request);
  const [stored] = dataItem ? [dataItem] : await remcostTable.getByTid(request.id);
  const { rows, saved } = mark([{ request, isTicked: request.checked !== 'Y', check, dataItem, stored }]);
  if (fast) saved.catch(showNotSaved);
  else await saved;
  return rows[0] as Mark;
}
