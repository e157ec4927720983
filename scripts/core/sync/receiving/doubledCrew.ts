import { database } from '#database/database';
import type { Remcost } from '#database/rows';
import { clockTime, DAY, minutesOf } from '#values/time/clock';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';
import { isBlank } from './keys';

type Line = Pick<
  Remcost,
  'rpidnumber' | 'ddid' | 'inid' | 'rcdesc' | 'rcdateiso' | 'rcunique' | 'rcstart' | 'rcfinish'
>;

/** In minutes. Who has no finish yet is still at work. */
function shiftOf({ rcstart, rcfinish }: Pick<Line, 'rcstart' | 'rcfinish'>): [start: number, end: number] {
  const [start = 0, end = Number.POSITIVE_INFINITY] = [rcstart, rcfinish].map((time) => minutesOf(clockTime(time)));
  return [start, end < start ? end + DAY : end];
}

/** Whether two lines of one man on one entry and day may say the same. A morning and an afternoon both count. */
export function isSameWork(one: Pick<Line, 'rcstart' | 'rcfinish'>, other: Pick<Line, 'rcstart' | 'rcfinish'>) {
  const [[start, end], [otherStart, otherEnd]] = [shiftOf(one), shiftOf(other)];
  return start === otherStart || (start < otherEnd && otherStart < end);
}

/**
 * The hours of a man for whom several lines were made, the last of them at the end. What was entered for him counts more
 * than what he got with the others of his entry, and the last word more than those before it.
 */
export async function saidHours({ db }: Run, lines: readonly Remcost[]): Promise<Partial<Remcost>> {
  const said = lines.filter(({ rcfinish, rcact }) => rcfinish || (rcact && Number(rcact)));
  if (lines[0]?.rctype !== 'Labour' || !said.length) return {};
  const conditions = [{ name: 'ddid', op: 'key', val: lines[0].ddid }] as const;
  const [entry] = await database.q({ table: 'Diary', fields: ['ddfinish'], conditions, db });
  const last = said.findLast(({ rcfinish }) => rcfinish !== entry?.ddfinish) ?? said.at(-1)!;
  const { rcstart, rcbreaks, rcfinish, rcact } = last;
  return { rcstart, rcbreaks, rcfinish, rcact };
}

const keyOf = ({ ddid, inid, rcdateiso }: Line): string => `${ddid}/${inid}/${rcdateiso}`;

/**
 * Whom the office or a colleague has booked on an entry while a line for him waits here to be sent, where nobody can tell
 * whether they are one: lines that two phones have made for the same work are. To be asked before the rows are stored.
 */
export async function findDoubledCrew({ db }: Run, { set: { Remcost = [] } }: Incoming): Promise<string[]> {
  const lines = Remcost.filter(
    ({ tableID, rctype, ddid, inid }) => !tableID && rctype === 'Labour' && !isBlank(ddid) && !isBlank(inid),
  ) as unknown as Line[];
  if (!lines.length) return [];
  const waiting = await database.qp<Line>({
    query: `SELECT rpidnumber, ddid, inid, rcdesc, rcdateiso, rcunique, rcstart, rcfinish FROM Remcost
      WHERE rctype = 'Labour' AND tableID IN
      (SELECT CAST(sid AS INTEGER) FROM Sync WHERE stable = 'Remcost' AND sstatus = 'A')`,
    db,
  });
  const isOne = (own: Line, line: Line) => line.rcunique && own.rcunique && isSameWork(own, line);
  return waiting.flatMap((own) =>
    lines.some((line) => keyOf(line) === keyOf(own) && !isOne(own, line)) ? `${own.rpidnumber}: ${own.rcdesc}` : [],
  );
}
