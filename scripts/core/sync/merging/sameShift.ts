import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { MINUTES_PER_DAY, minutesSinceMidnight, normalizeTime } from '#values/time/clock';
import type { SyncRun } from '../run/run';

/**
 * The working hours of a person or vehicle at an appointment: the type of the row, the start, the finish, and the
 * number of hours.
 */
type Shift = Pick<JobLine, 'rctype' | 'rcstart' | 'rcfinish' | 'rcact'>;

const startOf = ({ rcstart: start }: Shift): number | undefined => minutesSinceMidnight(normalizeTime(start));
const finishOf = ({ rcfinish: finish }: Shift): number | undefined => minutesSinceMidnight(normalizeTime(finish));

/** Returns the minutes from one time of day to the next occurrence of another one, which may be after midnight. */
const minutesUntil = (from: number, to: number): number => (to - from + MINUTES_PER_DAY) % MINUTES_PER_DAY;

/** If one shift begins at least this many minutes after another one, it is a second shift. */
const MIN_MINUTES_BETWEEN_SHIFTS = 30;

/**
 * Whether a shift begins during another one, so that both are the same work. If this shift has ended, or the other one
 * hasn't, it must also begin less than half an hour after the other one. Otherwise it is a second shift.
 */
function beginsDuring(shift: Shift, otherShift: Shift): boolean {
  const start = startOf(shift);
  const otherStart = startOf(otherShift);
  const otherFinish = finishOf(otherShift);
  if (start === undefined || otherStart === undefined) return false;
  const minutesAfterOtherStart = minutesUntil(otherStart, start);
  const isSoonAfterOtherStart = minutesAfterOtherStart < MIN_MINUTES_BETWEEN_SHIFTS;
  if (otherFinish === undefined) return isSoonAfterOtherStart;
  const isFinished = finishOf(shift) !== undefined;
  const isBeforeOtherFinish = minutesAfterOtherStart < minutesUntil(otherStart, otherFinish);
  return isBeforeOtherFinish && (!isFinished || isSoonAfterOtherStart);
}

/**
 * Whether a person is only booked, without any times yet. Vehicles don't count, because a vehicle without times may be
 * booked for a second trip.
 */
function isBookedPerson({ rctype: type, rcstart: start, rcfinish: finish, rcact: hours }: Shift): boolean {
  return type === 'Labour' && !start && !finish && !Number(hours);
}

/**
 * Whether two people have entered the same shift of a person or vehicle, so that there are two rows for the same work.
 * A shift in the morning and one in the afternoon are different work. But a person's booking without any times is the
 * same as any of their shifts. Both rows must be for the same appointment and day.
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
 * Selects the working hours to keep if there are several rows for the same shift of a person. The last row with hours
 * counts. But a row with the same finish as the whole appointment may only have been filled in by the app, so a row
 * with another finish is preferred.
 */
export async function selectShiftHours({ db }: SyncRun, shifts: readonly JobLine[]): Promise<Partial<JobLine>> {
  const shiftsWithHours = shifts.filter(({ rcfinish: finish, rcact: hours }) => finish || (hours && Number(hours)));
  if (!shiftsWithHours.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: shifts[0]!.ddid }] as const;
  const [appointment] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const shiftWithOwnFinish = shiftsWithHours.findLast(({ rcfinish: finish }) => finish !== appointment?.ddfinish);
  const { rcstart, rcbreaks, rcfinish, rcact } = shiftWithOwnFinish ?? shiftsWithHours.at(-1)!;
  return { rcstart, rcbreaks, rcfinish, rcact };
}
