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

const MOVED =
  'The office has moved this visit to another day:\n\n%1\n\nWhat you have entered does not count for the new day. If the work is done already, please tell the office.';
const TITLE = 'Visit Moved';

const nameOf = ({ dddesc, rpidnumber }: Partial<Diary>): string => dashed(translate(dddesc ?? ''), rpidnumber);

/** What the user has entered before the entry was moved to another day; he may pass it on. */
export function movedAway(entered: Partial<Diary>, now: OnDay): AppEvents['notice'] {
  const { ddtime, ddfinish, ddhoursact = '' } = entered;
  const [before = '', after = ''] = [entered, now].map(({ dddateiso = '' }) => dates.display(dddateiso));
  const hours = Number(ddhoursact) ? `(${shownHours(ddhoursact)})` : '';
  const times = [[ddtime, ddfinish].filter(Boolean).join('–'), hours].filter(Boolean).join(' ');
  const text = `${nameOf(entered)}\n${before} → ${after}\n${before}: ${times}`;
  return { title: TITLE, text: MOVED, params: text, toOffice: text, isNews: true };
}

export const isOfMovedDay = ({ text }: AppEvents['notice']): boolean => text === MOVED;

const OPEN_MOVED =
  'The office has moved the visit that you have open:\n\n%1\n\nPlease open it again in the diary before you go on.';

export function movedVisit(entry: Diary, now: Diary): AppEvents['notice'] {
  const days = isOtherVisit(entry, now);
  const [before, after] = [entry, now].map((one) => dashed(nameOf(one), days && dates.display(one.dddateiso)));
  return { title: TITLE, text: OPEN_MOVED, params: `${before}\n→ ${after}`, isNews: true };
}

const OPEN_DELETED =
  'The visit that you have open has been deleted:\n\n%1\n\nPlease open another one in the diary before you go on.';

export const deletedVisit = (entry: Diary): AppEvents['notice'] => ({
  title: 'Visit Deleted',
  text: OPEN_DELETED,
  params: dashed(nameOf(entry), dates.display(entry.dddateiso)),
  isNews: true,
});

/**
 * What a form writes into an entry that was opened as `opened` and now stands as `now`: nothing of a visit on another day,
 * of which the user reads.
 */
export function unlessMoved<R extends Partial<Diary>>(
  row: R,
  opened: Partial<Diary>,
  now: OnDay,
  changed: readonly string[],
): R {
  const isOwnDay = ['dddate', 'dddateiso'].some((column) => changed.includes(column));
  const isEntered = ofVisit.some((column) => changed.includes(column));
  if (isOwnDay || !isEntered || !isOtherVisit(opened, now)) return row;
  events.emit('notice', movedAway({ ...opened, ...row, dddateiso: opened.dddateiso }, now));
  const others = Object.entries(row).filter(([column]) => !(ofVisit as readonly string[]).includes(column));
  return Object.fromEntries(others) as R;
}
