import { presentNumber } from '#database/reading/jobNumbers';
import type { Diary } from '#database/rows';
import { type AppEvents, events } from '#session/events';
import { dates } from '#session/formats/dates';
import { shownHours } from '#session/formats/figures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

/*
 * The office decides on which job and day an entry of the diary stands, and who is booked on it. What the crew enters there
 * says what was done on the day on which the entry stood then. When the office moves it to another day without knowing of
 * that, it is another visit, on which nobody has worked yet.
 */

/** What a crew says of its visit, and not of the entry. */
export const ofVisit = [
  'ddonsite',
  'ddtime',
  'ddbreak',
  'ddfinish',
  'ddhoursact',
  'ddcompleted',
  'ddcompletedby',
] as const satisfies (keyof Diary)[];

type OnDay = Partial<Pick<Diary, 'dddateiso'>>;

export const isOtherVisit = ({ dddateiso: before }: OnDay, { dddateiso: now }: OnDay): boolean =>
  !!before && !!now && before !== now;

/** Where the office sends an entry, its crew and their hours go along. All else that is entered is for one customer. */
const along = ['tableID', 'ddid', 'rpidnumber', 'lastupdated', 'ddlabact', 'ddvehact'];

const isOfVisit = (column: string): boolean => (ofVisit as readonly string[]).includes(column);

type Place = Partial<Pick<Diary, 'dddateiso' | 'rpidnumber'>>;

const isOtherJob = ({ rpidnumber: before }: Place, { rpidnumber: now }: Place): boolean =>
  !!before && !!now && presentNumber(before) !== now;

/** Tells which columns of an entry don't count for what the office has made of it since these were entered. */
export function leftBehind(before: Place, now: Place, entered: readonly string[]): (column: string) => boolean {
  const isOthers = isOtherJob(before, now) && !entered.includes('rpidnumber');
  const isOwnDay = !isOthers && ['dddate', 'dddateiso'].some((column) => entered.includes(column));
  const isOtherDay = !isOwnDay && isOtherVisit(before, now);
  return (column) => (isOfVisit(column) ? isOtherDay : isOthers && !along.includes(column));
}

const MOVED =
  'The office has moved this visit to another day:\n\n%1\n\nWhat you have entered does not count for the new day. If the work is done already, please tell the office.';
const GIVEN_AWAY =
  'The office has given this visit to another job:\n\n%1\n\nWhat you have entered for the first one is not stored there. If it still counts, please tell the office.';
const TITLE = 'Visit Moved';

const nameOf = ({ dddesc, rpidnumber }: Partial<Diary>): string => dashed(translate(dddesc ?? ''), rpidnumber);

function wayOf(entry: Partial<Diary>, now: Partial<Diary>): string {
  const days = isOtherVisit(entry, now);
  const [before, after] = [entry, now].map((one) => dashed(nameOf(one), days && dates.display(one.dddateiso)));
  return `${before}\n→ ${after}`;
}

/** What the user has entered in these columns before the entry was moved; he may pass it on. */
export function movedAway(
  entered: Partial<Diary>,
  now: Partial<Diary>,
  columns: readonly string[],
): AppEvents['notice'] {
  const { dddateiso = '', ddtime, ddfinish, ddhoursact = '' } = entered;
  const hours = Number(ddhoursact) ? `(${shownHours(ddhoursact)})` : '';
  const times = [[ddtime, ddfinish].filter(Boolean).join('–'), hours].filter(Boolean).join(' ');
  const said = columns.flatMap((column) => (!isOfVisit(column) && entered[column as keyof Diary]) || []);
  const lines = [columns.some(isOfVisit) && `${dates.display(dddateiso)}: ${times}`, ...said].filter(Boolean);
  const text = [wayOf(entered, { ...entered, ...now }), ...lines].join('\n');
  return {
    title: TITLE,
    text: isOtherJob(entered, now) ? GIVEN_AWAY : MOVED,
    params: text,
    toOffice: text,
    isNews: true,
  };
}

export const isOfMoved = ({ title }: AppEvents['notice']): boolean => title === TITLE;

const OPEN_MOVED =
  'The office has moved the visit that you have open:\n\n%1\n\nPlease open it again in the diary before you go on.';

const OPEN_DELETED =
  'The visit that you have open has been deleted:\n\n%1\n\nPlease open another one in the diary before you go on.';

/** What the user reads whose visit stands elsewhere `now`, or nowhere. */
export const openVisit = (entry: Diary, now?: Diary): AppEvents['notice'] =>
  now
    ? { title: TITLE, text: OPEN_MOVED, params: wayOf(entry, now), isNews: true }
    : {
        title: 'Visit Deleted',
        text: OPEN_DELETED,
        params: dashed(nameOf(entry), dates.display(entry.dddateiso)),
        isNews: true,
      };

/**
 * What a form writes into an entry that was opened as `opened` and now stands as `now`: nothing that was entered for another
 * day or another customer. Of that the user reads.
 */
export function unlessMoved<R extends Partial<Diary>>(
  row: R,
  opened: Partial<Diary>,
  now: Partial<Diary>,
  changed: readonly string[],
): R {
  const isLeft = leftBehind(opened, now, changed);
  const left = changed.filter(isLeft);
  if (!left.length) return row;
  const { dddateiso, rpidnumber } = opened;
  events.emit('notice', movedAway({ ...opened, ...row, dddateiso, rpidnumber }, now, left));
  return Object.fromEntries(Object.entries(row).filter(([column]) => !isLeft(column))) as R;
}
