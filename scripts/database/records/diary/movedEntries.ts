import { latestJobNumber } from '#database/reading/jobNumbers';
import type { DiaryEntry } from '#database/rows';
import { type AppEvents, events } from '#session/events';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/*
 * The office can move a diary entry while the crew is entering their work. Some entered values are then outdated:
 *
 * | The entry was moved to … | Outdated                                          |
 * | ------------------------ | ------------------------------------------------- |
 * | another day              | the times, hours and status (`workColumns`)       |
 * | another job              | everything else, except for the crew and vehicles |
 *
 * Outdated values are not stored, but shown to the user in a notice. If only the user has moved the entry, there are
 * none.
 */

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

export const isOnOtherDay = ({ dddateiso: dayBefore }: EntryDate, { dddateiso: dayAfter }: EntryDate): boolean =>
  !!dayBefore && !!dayAfter && dayBefore !== dayAfter;

/** The keys, the crew and the vehicles. */
const columnsForAnyJob = ['tableID', 'ddid', 'rpidnumber', 'lastupdated', 'ddlabact', 'ddvehact'];

const isWorkColumn = (column: string): boolean => (workColumns as readonly string[]).includes(column);

type DayAndJob = Partial<Pick<DiaryEntry, 'dddateiso' | 'rpidnumber'>>;

/** If the job has only got another number, the entry wasn't moved. */
const isInOtherJob = ({ rpidnumber: jobBefore }: DayAndJob, { rpidnumber: jobAfter }: DayAndJob): boolean =>
  !!jobBefore && !!jobAfter && latestJobNumber(jobBefore) !== jobAfter;

/** `enteredColumns` are the columns that the user has changed. */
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

/** Returns a text such as "Uplift - R10234 - 27/12/26". */
const describeEntry = ({ dddesc: name, rpidnumber: jobNumber, dddateiso: day }: Partial<DiaryEntry>): string =>
  joinWithDashes(translate(name ?? ''), jobNumber, dates.display(day));

/** The notice lists the outdated values, because the user may still need them. */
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

/** For a form: the office may have moved the entry since the form was opened. */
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
