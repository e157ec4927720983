import type { AppEvents } from '#session/events';
import { dates } from '#session/formats/dates';
import { shownHours } from '#session/formats/figures';
import { dashed } from '#values/text/strings';

/*
 * The office decides on which job and day an entry of the diary stands, and who is booked on it. What the crew enters there
 * says what was done on the day on which the entry stood then. When the office moves it to another day without knowing of
 * that, it is another visit, on which nobody has worked yet.
 */

type Row = Readonly<Record<string, string>>;

const ofVisit: readonly string[] = [
  'ddonsite',
  'ddtime',
  'ddbreak',
  'ddfinish',
  'ddhoursact',
  'ddcompleted',
  'ddcompletedby',
];
const worked = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

const isOtherDay = (column: string, own: Row, received: Row, edited: ReadonlySet<string>): boolean =>
  !!own[column] && !!received[column] && own[column] !== received[column] && !edited.has(column);

/** What was entered here of an entry's visit on another day than that on which the office has it now. */
export const leftBehind = (table: string, own: Row, received: Row, edited: ReadonlySet<string>): string[] =>
  table === 'Diary' && isOtherDay('dddateiso', own, received, edited)
    ? ofVisit.filter((column) => edited.has(column))
    : [];

/** Hours count for the day on which somebody has worked them. */
export const dayOfWork = (table: string, own: Row, received: Row, entered: ReadonlySet<string>): Row =>
  table === 'Remcost' &&
  isOtherDay('rcdateiso', own, received, entered) &&
  worked.some((column) => entered.has(column) && own[column])
    ? { rcdate: own.rcdate ?? '', rcdateiso: own.rcdateiso ?? '' }
    : {};

const MOVED =
  'The office has moved work to another day that you have begun or finished:\n\n%1\n\nThere it is still to be done. If it is done already, please tell the office.';

/** The user may pass on what he has entered. */
export function movedAway(own: Row, received: Row): AppEvents['notice'] {
  const { rpidnumber, dddesc, ddtime, ddfinish, ddhoursact = '' } = own;
  const [before, now] = [own, received].map(({ dddateiso }) => dates.display(dddateiso));
  const hours = Number(ddhoursact) ? `(${shownHours(ddhoursact)})` : '';
  const times = [[ddtime, ddfinish].filter(Boolean).join('–'), hours].filter(Boolean).join(' ');
  const text = `${dashed(rpidnumber, dddesc)}\n${before} → ${now}\n${before}: ${times}`;
  return { title: 'Moved to Another Day', text: MOVED, params: text, toOffice: text, isNews: true };
}
