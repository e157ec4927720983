import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { clockTime, DAY, minutesOf } from '#values/time/clock';
import type { Run } from '../engine/run';

type Shift = Pick<Remcost, 'rcstart' | 'rcfinish'>;

/** In minutes. Who has no finish yet is still at work. */
function shiftOf({ rcstart, rcfinish }: Shift): [start: number, end: number] {
  const [start = 0, end = Number.POSITIVE_INFINITY] = [rcstart, rcfinish].map((time) => minutesOf(clockTime(time)));
  return [start, end < start ? end + DAY : end];
}

/** Whether two lines of one man on one entry and day may say the same. A morning and an afternoon both count. */
export function isSameWork(one: Shift, other: Shift) {
  const [[start, end], [otherStart, otherEnd]] = [shiftOf(one), shiftOf(other)];
  return start === otherStart || (start < otherEnd && otherStart < end);
}

/**
 * The hours of a man for whom several lines were made, the last of them at the end. What was entered for him counts more
 * than what he got with the others of his entry, and the last word more than those before it.
 */
export async function saidHours({ db }: Run, lines: readonly Remcost[]): Promise<Partial<Remcost>> {
  const said = lines.filter(({ rcfinish, rcact }) => rcfinish || (rcact && Number(rcact)));
  if (!said.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: lines[0]!.ddid }] as const;
  const [entry] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const last = said.findLast(({ rcfinish }) => rcfinish !== entry?.ddfinish) ?? said.at(-1)!;
  const { rcstart, rcbreaks, rcfinish, rcact } = last;
  return { rcstart, rcbreaks, rcfinish, rcact };
}
