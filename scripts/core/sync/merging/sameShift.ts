import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { MINUTES_PER_DAY, minutesSinceMidnight, normalizeTime } from '#values/time/clock';
import type { SyncRun } from '../run/run';

/** A line with the hours of a person ("Labour") or a vehicle at a diary entry. */
type Shift = Pick<Remcost, 'rctype' | 'rcstart' | 'rcfinish' | 'rcact'>;

const startOf = ({ rcstart }: Shift): number | undefined => minutesSinceMidnight(normalizeTime(rcstart));
const finishOf = ({ rcfinish }: Shift): number | undefined => minutesSinceMidnight(normalizeTime(rcfinish));

/** Returns the minutes from one time of day to the next occurrence of another one, which may be after midnight. */
const minutesUntil = (from: number, to: number): number => (to - from + MINUTES_PER_DAY) % MINUTES_PER_DAY;

/** Shifts that begin at least this many minutes apart are different work. */
const LONGEST_DELAY = 30;

/**
 * Whether a shift begins during another one, so that both are the same work. If it already has a finish, it must also
 * begin less than half an hour after the other one. A later one is a second shift.
 */
function beginsDuring(shift: Shift, otherShift: Shift): boolean {
  const start = startOf(shift);
  const otherStart = startOf(otherShift);
  const otherFinish = finishOf(otherShift);
  if (start === undefined || otherStart === undefined) return false;
  const delay = minutesUntil(otherStart, start);
  const isShortDelay = delay < LONGEST_DELAY;
  if (otherFinish === undefined) return isShortDelay;
  return delay < minutesUntil(otherStart, otherFinish) && (finishOf(shift) === undefined || isShortDelay);
}

/**
 * Whether a person is only booked, without any times yet. Vehicles don't count, because one without times may be booked
 * for a second trip.
 */
const isBookedPerson = ({ rctype, rcstart, rcfinish, rcact }: Shift): boolean =>
  rctype === 'Labour' && !rcstart && !rcfinish && !Number(rcact);

/**
 * Whether two lines for the same person or vehicle, diary entry and day are about the same work, because two people
 * have entered it. A shift in the morning and one in the afternoon are not.
 */
export function isSameShift(shift: Shift, otherShift: Shift): boolean {
  const start = startOf(shift);
  const haveSameStart = start !== undefined && start === startOf(otherShift);
  return (
    haveSameStart ||
    beginsDuring(shift, otherShift) ||
    beginsDuring(otherShift, shift) ||
    isBookedPerson(shift) ||
    isBookedPerson(otherShift)
  );
}

/**
 * Returns the hours of a person for whom several lines were created. The last line with hours counts. But a finish that
 * is the same as that of the diary entry may only have been copied from there, so a line with another finish is
 * preferred.
 */
export async function selectShiftHours({ db }: SyncRun, lines: readonly Remcost[]): Promise<Partial<Remcost>> {
  const linesWithHours = lines.filter(({ rcfinish, rcact }) => rcfinish || (rcact && Number(rcact)));
  if (!linesWithHours.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: lines[0]!.ddid }] as const;
  const [entry] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const ownFinishLine = linesWithHours.findLast(({ rcfinish }) => rcfinish !== entry?.ddfinish);
  const { rcstart, rcbreaks, rcfinish, rcact } = ownFinishLine ?? linesWithHours.at(-1)!;
  return { rcstart, rcbreaks, rcfinish, rcact };
}
