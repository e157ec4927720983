import { database } from '#database/database';
import type { JobLine } from '#database/rows';
import { MINUTES_PER_DAY, minutesSinceMidnight, normalizeTime } from '#values/time/clock';
import type { SyncRun } from '../run/run';

type ShiftRow = Pick<JobLine, 'rctype' | 'rcstart' | 'rcfinish' | 'rcact'>;

const startOf = ({ rcstart: start }: ShiftRow): number | undefined => minutesSinceMidnight(normalizeTime(start));
const finishOf = ({ rcfinish: finish }: ShiftRow): number | undefined => minutesSinceMidnight(normalizeTime(finish));

/** `to` may be after midnight. */
const minutesUntil = (from: number, to: number): number => (to - from + MINUTES_PER_DAY) % MINUTES_PER_DAY;

/** Two people may note the same start a few minutes apart. A larger difference usually means two shifts. */
const MIN_MINUTES_BETWEEN_SHIFTS = 30;

/**
 * Hours without a finish may begin at any time before the other hours end: "01:00-" belongs to "22:00-03:00". In all
 * other cases, they must begin less than half an hour after the other hours begin: "08:10-16:30" belongs to "08:00-",
 * but "13:00-17:00" is a second shift.
 */
function beginsDuring(row: ShiftRow, otherRow: ShiftRow): boolean {
  const start = startOf(row);
  const otherStart = startOf(otherRow);
  const otherFinish = finishOf(otherRow);
  if (start === undefined || otherStart === undefined) return false;
  const minutesAfterOtherStart = minutesUntil(otherStart, start);
  const isSoonAfterOtherStart = minutesAfterOtherStart < MIN_MINUTES_BETWEEN_SHIFTS;
  if (otherFinish === undefined) return isSoonAfterOtherStart;
  const isFinished = finishOf(row) !== undefined;
  const isBeforeOtherFinish = minutesAfterOtherStart < minutesUntil(otherStart, otherFinish);
  return isBeforeOtherFinish && (!isFinished || isSoonAfterOtherStart);
}

/** Such a booking belongs to any shift of the person. A vehicle without times may be booked for a second trip. */
function isBookingWithoutTimes({ rctype: type, rcstart: start, rcfinish: finish, rcact: hours }: ShiftRow): boolean {
  return type === 'Labour' && !start && !finish && !Number(hours);
}

/**
 * Two rows may describe the same shift: the office has planned Ann from 08:00, while she has entered 08:00-16:30
 * herself. Only compare rows of the same person or vehicle, appointment and day.
 */
export function isSameShift(row: ShiftRow, otherRow: ShiftRow): boolean {
  const start = startOf(row);
  const haveSameStart = start !== undefined && start === startOf(otherRow);
  return (
    haveSameStart ||
    beginsDuring(row, otherRow) ||
    beginsDuring(otherRow, row) ||
    isBookingWithoutTimes(row) ||
    isBookingWithoutTimes(otherRow)
  );
}

/**
 * The last row with hours counts. But a row with the same finish as the whole appointment may only have been filled in
 * by the app, so a row with another finish is preferred.
 */
export async function selectShiftHours({ db }: SyncRun, rowsOfShift: readonly JobLine[]): Promise<Partial<JobLine>> {
  const rowsWithHours = rowsOfShift.filter(({ rcfinish: finish, rcact: hours }) => finish || (hours && Number(hours)));
  if (!rowsWithHours.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: rowsOfShift[0]!.ddid }] as const;
  const [appointment] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const rowWithOwnFinish = rowsWithHours.findLast(({ rcfinish: finish }) => finish !== appointment?.ddfinish);
  const { rcstart, rcbreaks, rcfinish, rcact } = rowWithOwnFinish ?? rowsWithHours.at(-1)!;
  return { rcstart, rcbreaks, rcfinish, rcact };
}
