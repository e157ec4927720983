import { latestJobNumber } from '#database/reading/jobNumbers';
import type { DiaryEntry } from '#database/rows';
import { type AppEvents, events } from '#session/events';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/*
 * The office can move a diary entry to another day or job while the crew is entering the hours that they have worked.
 * These hours belong to the previous day of the entry, and must not be stored for the new day. This file finds the
 * entered values that are outdated after such a move, and shows them to the user.
 */

/** The columns in which the crew enters their work on a day. */
const workColumns = [
  'ddonsite',
  'ddtime',
  'ddbreak',
  'ddfinish',
  'ddhoursact',
  'ddcompleted',
  'ddcompletedby',
] as const satisfies (keyof DiaryEntry)[];

type EntryDate = Partial<Pick<DiaryEntry, 'dddateiso'>>;

/** Whether a diary entry was moved to another day. The arguments are the entry before and after the change. */
export const isOnOtherDay = ({ dddateiso: dayBefore }: EntryDate, { dddateiso: dayAfter }: EntryDate): boolean =>
  !!dayBefore && !!dayAfter && dayBefore !== dayAfter;

/**
 * The columns that a diary entry keeps when it is moved to another job: its keys, its crew and its vehicles. All other
 * columns belong to the previous job.
 */
const columnsForAnyJob = ['tableID', 'ddid', 'rpidnumber', 'lastupdated', 'ddlabact', 'ddvehact'];

const isWorkColumn = (column: string): boolean => (workColumns as readonly string[]).includes(column);

type DayAndJob = Partial<Pick<DiaryEntry, 'dddateiso' | 'rpidnumber'>>;

/**
 * Whether a diary entry was moved to another job. The arguments are the entry before and after the change. If its job
 * has only got another number (`latestJobNumber`), the entry wasn't moved.
 */
const isInOtherJob = ({ rpidnumber: jobBefore }: DayAndJob, { rpidnumber: jobAfter }: DayAndJob): boolean =>
  !!jobBefore && !!jobAfter && latestJobNumber(jobBefore) !== jobAfter;

/**
 * Returns a function that decides for a column of a diary entry whether the entered value is outdated, because the
 * office has since moved the entry to another day or job. For example, the working hours of Monday are outdated if the
 * entry is now on Tuesday.
 *
 * `before` and `after` are the entry before and after the move. `enteredColumns` are the columns that the user has
 * changed. If they have moved the entry themselves, this doesn't make anything outdated.
 */
export function createOutdatedColumnTest(
  before: DayAndJob,
  after: DayAndJob,
  enteredColumns: readonly string[],
): (column: string) => boolean {
  const wasMovedToOtherJob = isInOtherJob(before, after) && !enteredColumns.includes('rpidnumber');
  const hasUserChangedDay =
    !wasMovedToOtherJob && ['dddate', 'dddateiso'].some((column) => enteredColumns.includes(column));
  const wasMovedToOtherDay = !hasUserChangedDay && isOnOtherDay(before, after);
  return (column) =>
    isWorkColumn(column) ? wasMovedToOtherDay : wasMovedToOtherJob && !columnsForAnyJob.includes(column);
}

/** Returns a diary entry as a text with its name, job and day, such as "Uplift - R10234 - 27/12/26". */
const describeEntry = ({ dddesc: name, rpidnumber: jobNumber, dddateiso: day }: Partial<DiaryEntry>): string =>
  joinWithDashes(translate(name ?? ''), jobNumber, dates.display(day));

/**
 * Returns the notice that the office has moved a diary entry, so that some entered values were not stored. The notice
 * lists these values, because the user may still need them.
 *
 * `enteredRow` is the entry with the entered values, `movedEntry` is the entry after the move.
 */
export function createMovedNotice(
  enteredRow: Partial<DiaryEntry>,
  movedEntry: Partial<DiaryEntry>,
  outdatedColumns: readonly string[],
): AppEvents['notice'] {
  const { dddateiso: day = '', ddtime: start, ddfinish: finish, ddhoursact: hours = '' } = enteredRow;
  const hoursText = Number(hours) ? `(${formatHours(hours)})` : '';
  const workText = [[start, finish].filter(Boolean).join('–'), hoursText].filter(Boolean).join(' ');
  const otherTexts = outdatedColumns.flatMap(
    (column) => (!isWorkColumn(column) && enteredRow[column as keyof DiaryEntry]) || [],
  );
  // The entry before and after the move.
  const moveText = [enteredRow, { ...enteredRow, ...movedEntry }].map(describeEntry).join('\n→ ');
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
 * Removes outdated values from what the user has entered in the form of a diary entry, if the office has moved the
 * entry to another day or job while the form was open. A notice shows the removed values to the user.
 *
 * `enteredRow` has the values from the form. `openedEntry` is the entry when the form was opened, and `storedEntry` is
 * the entry as it is stored now.
 */
export function removeOutdatedColumns<R extends Partial<DiaryEntry>>(
  enteredRow: R,
  openedEntry: Partial<DiaryEntry>,
  storedEntry: Partial<DiaryEntry>,
  changedColumns: readonly string[],
): R {
  const isOutdated = createOutdatedColumnTest(openedEntry, storedEntry, changedColumns);
  const outdatedColumns = changedColumns.filter(isOutdated);
  if (!outdatedColumns.length) return enteredRow;
  const { dddateiso, rpidnumber } = openedEntry;
  const rowOnPreviousDay = { ...openedEntry, ...enteredRow, dddateiso, rpidnumber };
  events.emit('notice', createMovedNotice(rowOnPreviousDay, storedEntry, outdatedColumns));
  return Object.fromEntries(Object.entries(enteredRow).filter(([column]) => !isOutdated(column))) as R;
}
