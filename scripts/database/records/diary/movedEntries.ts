import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Diary } from '#database/rows';
import { type AppEvents, events } from '#session/events';
import { dates } from '#session/formats/dates';
import { formatHours } from '#session/formats/figures';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/*
 * The office decides on which job and day an entry of the diary stands, and who is booked on it. What the crew enters there
 * says what was done on the day on which the entry stood then. When the office moves it to another day without knowing of
 * that, it is another visit, on which nobody has worked yet.
 */

/** What a crew says of its visit, and not of the entry. */
export const workColumns = [
  'ddonsite',
  'ddtime',
  'ddbreak',
  'ddfinish',
  'ddhoursact',
  'ddcompleted',
  'ddcompletedby',
] as const satisfies (keyof Diary)[];

type OnDay = Partial<Pick<Diary, 'dddateiso'>>;

export const isOnOtherDay = ({ dddateiso: before }: OnDay, { dddateiso: now }: OnDay): boolean =>
  !!before && !!now && before !== now;

/** Where the office sends an entry, its crew and their hours go along. All else that is entered is for one customer. */
const along = ['tableID', 'ddid', 'rpidnumber', 'lastupdated', 'ddlabact', 'ddvehact'];

const isOfVisit = (column: string): boolean => (workColumns as readonly string[]).includes(column);

type Place = Partial<Pick<Diary, 'dddateiso' | 'rpidnumber'>>;

const isOtherJob = ({ rpidnumber: before }: Place, { rpidnumber: now }: Place): boolean =>
  !!before && !!now && latestJobNumber(before) !== now;

/** Tells which columns of an entry don't count for what the office has made of it since these were entered. */
export function createOutdatedCheck(
  before: Place,
  now: Place,
  entered: readonly string[],
): (column: string) => boolean {
  const isOthers = isOtherJob(before, now) && !entered.includes('rpidnumber');
  const isOwnDay = !isOthers && ['dddate', 'dddateiso'].some((column) => entered.includes(column));
  const isOtherDay = !isOwnDay && isOnOtherDay(before, now);
  return (column) => (isOfVisit(column) ? isOtherDay : isOthers && !along.includes(column));
}

const nameOf = ({ dddesc, rpidnumber }: Partial<Diary>): string => joinWithDashes(translate(dddesc ?? ''), rpidnumber);

/** What the user has entered in these columns before the entry was moved, and what is not stored there. */
export function createMovedNotice(
  entered: Partial<Diary>,
  now: Partial<Diary>,
  columns: readonly string[],
): AppEvents['notice'] {
  const { dddateiso = '', ddtime, ddfinish, ddhoursact = '' } = entered;
  const hours = Number(ddhoursact) ? `(${formatHours(ddhoursact)})` : '';
  const times = [[ddtime, ddfinish].filter(Boolean).join('–'), hours].filter(Boolean).join(' ');
  const said = columns.flatMap((column) => (!isOfVisit(column) && entered[column as keyof Diary]) || []);
  const place = { ...entered, ...now };
  const way = [entered, place].map((one) => joinWithDashes(nameOf(one), dates.display(one.dddateiso))).join('\n→ ');
  return {
    title: 'Visit Moved',
    text: 'The office has moved this visit. What you have entered stays behind:\n\n%1',
    params: [way, columns.some(isOfVisit) && `${dates.display(dddateiso)}: ${times}`, ...said]
      .filter(Boolean)
      .join('\n'),
    canWait: true,
  };
}

/**
 * What a form writes into an entry that was opened as `opened` and now stands as `now`: nothing that was entered for another
 * day or another customer. Of that the user reads.
 */
export function removeOutdatedColumns<R extends Partial<Diary>>(
  row: R,
  opened: Partial<Diary>,
  now: Partial<Diary>,
  changed: readonly string[],
): R {
  const isLeft = createOutdatedCheck(opened, now, changed);
  const left = changed.filter(isLeft);
  if (!left.length) return row;
  const { dddateiso, rpidnumber } = opened;
  events.emit('notice', createMovedNotice({ ...opened, ...row, dddateiso, rpidnumber }, now, left));
  return Object.fromEntries(Object.entries(row).filter(([column]) => !isLeft(column))) as R;
}
