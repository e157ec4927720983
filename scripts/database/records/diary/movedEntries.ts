import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Diary } from '#database/rows';
import { type AppEvents, events } from '#session/events';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/*
 * The office can move a diary entry to another day or job, while the crew enters the hours that they have worked. These
 * hours belong to the day on which the entry was before. If the office didn't know them, the moved entry is a new
 * appointment on which nobody has worked yet. This file finds out what the crew has entered and doesn't belong to the
 * moved entry.
 */

/** The columns in which the crew enters their work on a day. */
export const workColumns = [
  'ddonsite',
  'ddtime',
  'ddbreak',
  'ddfinish',
  'ddhoursact',
  'ddcompleted',
  'ddcompletedby',
] as const satisfies (keyof Diary)[];

type EntryDate = Partial<Pick<Diary, 'dddateiso'>>;

export const isOnOtherDay = ({ dddateiso: before }: EntryDate, { dddateiso: now }: EntryDate): boolean =>
  !!before && !!now && before !== now;

/**
 * If an entry is moved to another job, it keeps its ids, its crew and its vehicles. All other columns are about one
 * customer.
 */
const columnsForAnyJob = ['tableID', 'ddid', 'rpidnumber', 'lastupdated', 'ddlabact', 'ddvehact'];

const isWorkColumn = (column: string): boolean => (workColumns as readonly string[]).includes(column);

type DayAndJob = Partial<Pick<Diary, 'dddateiso' | 'rpidnumber'>>;

const isInOtherJob = ({ rpidnumber: before }: DayAndJob, { rpidnumber: now }: DayAndJob): boolean =>
  !!before && !!now && latestJobNumber(before) !== now;

/**
 * Returns a function that tells which columns of a diary entry are outdated, because the office has moved the entry
 * since the user has entered them. `before` and `now` are the entry before and after the move. If the user has moved it
 * themselves, nothing is outdated by that.
 */
export function createOutdatedColumnTest(
  before: DayAndJob,
  now: DayAndJob,
  enteredColumns: readonly string[],
): (column: string) => boolean {
  const wasMovedToOtherJob = isInOtherJob(before, now) && !enteredColumns.includes('rpidnumber');
  const hasUserChangedDay =
    !wasMovedToOtherJob && ['dddate', 'dddateiso'].some((column) => enteredColumns.includes(column));
  const wasMovedToOtherDay = !hasUserChangedDay && isOnOtherDay(before, now);
  return (column) =>
    isWorkColumn(column) ? wasMovedToOtherDay : wasMovedToOtherJob && !columnsForAnyJob.includes(column);
}

const describeEntry = ({ dddesc, rpidnumber, dddateiso }: Partial<Diary>): string =>
  joinWithDashes(translate(dddesc ?? ''), rpidnumber, dates.display(dddateiso));

/**
 * Returns the notice that the office has moved an entry, and that something the user has entered is not stored there.
 * It shows the outdated values, so that they aren't lost.
 */
export function createMovedNotice(
  enteredRow: Partial<Diary>,
  now: Partial<Diary>,
  outdatedColumns: readonly string[],
): AppEvents['notice'] {
  const { dddateiso: day = '', ddtime: start, ddfinish: finish, ddhoursact: hours = '' } = enteredRow;
  const hoursText = Number(hours) ? `(${formatHours(hours)})` : '';
  const workText = [[start, finish].filter(Boolean).join('–'), hoursText].filter(Boolean).join(' ');
  const otherTexts = outdatedColumns.flatMap(
    (column) => (!isWorkColumn(column) && enteredRow[column as keyof Diary]) || [],
  );
  const moveText = [enteredRow, { ...enteredRow, ...now }].map(describeEntry).join('\n→ ');
  return {
    title: 'Visit Moved',
    text: 'The office has moved this visit. What you have entered stays behind:\n\n%1',
    params: [moveText, outdatedColumns.some(isWorkColumn) && `${dates.display(day)}: ${workText}`, ...otherTexts]
      .filter(Boolean)
      .join('\n'),
    canWait: true,
  };
}

/**
 * Removes what no longer belongs to a diary entry from a form's changes, because the office has moved the entry while
 * the form was open. A notice shows the removed values to the user. `openedEntry` is the entry when the form was
 * opened.
 */
export function removeOutdatedColumns<R extends Partial<Diary>>(
  row: R,
  openedEntry: Partial<Diary>,
  now: Partial<Diary>,
  changedColumns: readonly string[],
): R {
  const isOutdated = createOutdatedColumnTest(openedEntry, now, changedColumns);
  const outdatedColumns = changedColumns.filter(isOutdated);
  if (!outdatedColumns.length) return row;
  const { dddateiso, rpidnumber } = openedEntry;
  events.emit('notice', createMovedNotice({ ...openedEntry, ...row, dddateiso, rpidnumber }, now, outdatedColumns));
  return Object.fromEntries(Object.entries(row).filter(([column]) => !isOutdated(column))) as R;
}
