import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { MINUTES_PER_DAY, minutesSinceMidnight, normalizeTime } from '#values/time/clock';
import type { SyncRun } from '../run/run';

type Shift = Pick<Remcost, 'rctype' | 'rcstart' | 'rcfinish' | 'rcact'>;

const minutesIn = ({ rcstart, rcfinish }: Shift) =>
  [rcstart, rcfinish].map((time) => minutesSinceMidnight(normalizeTime(time)));

const after = (start: number, time: number): number => (time - start + MINUTES_PER_DAY) % MINUTES_PER_DAY;

/**
 * Whether a line begins within the hours of the other one, which may go past midnight. Half an hour later it is other work,
 * unless it only waits for its finish.
 */
function isWithin(line: Shift, other: Shift): boolean {
  const [[begun, isOver], [start, end]] = [minutesIn(line), minutesIn(other)];
  if (begun === undefined || start === undefined) return false;
  const late = after(start, begun);
  const isClose = late < 30;
  return end === undefined ? isClose : late < after(start, end) && (isOver === undefined || isClose);
}

/** A man is booked before his hours are known; a truck without any may drive once more. */
const isOnlyBooked = ({ rctype, rcstart, rcfinish, rcact }: Shift): boolean =>
  rctype === 'Labour' && !rcstart && !rcfinish && !Number(rcact);

/** Whether two lines of one man or truck on one entry and day say the same. A morning and an afternoon both count. */
export function isSameShift(one: Shift, other: Shift): boolean {
  const [[start], [otherStart]] = [minutesIn(one), minutesIn(other)];
  const beginTogether = start !== undefined && start === otherStart;
  return beginTogether || isWithin(one, other) || isWithin(other, one) || [one, other].some(isOnlyBooked);
}

/**
 * The hours of a man for whom several lines were made, the last of them at the end. What was entered for him counts more
 * than what he got with the others of his entry, and the last word more than those before it.
 */
export async function chooseHours({ db }: SyncRun, lines: readonly Remcost[]): Promise<Partial<Remcost>> {
  const said = lines.filter(({ rcfinish, rcact }) => rcfinish || (rcact && Number(rcact)));
  if (!said.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: lines[0]!.ddid }] as const;
  const [entry] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const last = said.findLast(({ rcfinish }) => rcfinish !== entry?.ddfinish) ?? said.at(-1)!;
  const { rcstart, rcbreaks, rcfinish, rcact } = last;
  return { rcstart, rcbreaks, rcfinish, rcact };
}
