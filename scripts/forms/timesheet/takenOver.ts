import type { Diary, Remcost } from '#database/rows';
import { minutesOf } from '#values/time/clock';
import { ofAction, ofLine, timeFields } from './timeFields';
import { calcHours, endsBeforeStart, type TimeField } from './times';

type LineTimes = Pick<Remcost, (typeof ofLine)[TimeField]>;

/** An action's times in the columns of a line. */
export const timesOfAction = (action: Diary): LineTimes =>
  Object.fromEntries(timeFields.map((field) => [ofLine[field], action[ofAction[field]]])) as unknown as LineTimes;

const isDuration = (field: TimeField): boolean => field === 'breaks' || field === 'actual';

export const isBlank = (field: TimeField, times: LineTimes): boolean =>
  isDuration(field) ? !(Number(times[ofLine[field]]) > 0) : !times[ofLine[field]];

/** What a line doesn't say of its own time. Beside worked hours, no break means that there was none. */
export function lacking(times: LineTimes): TimeField[] {
  const missing = timeFields.filter((field) => isBlank(field, times));
  return missing.join() === 'breaks' ? [] : missing;
}

const isNight = ({ rcstart: start, rcfinish: finish }: LineTimes): boolean => endsBeforeStart({ start, finish });

/**
 * These times of an action or of another line. The hours of who keeps a start or a finish of his own follow from both; a
 * finish that is now before its start says nothing, unless the source is a night's work.
 */
export function takenOver(
  line: LineTimes,
  source: LineTimes,
  fields: readonly TimeField[],
  hasNewHours: boolean,
): Partial<LineTimes> {
  const times = Object.fromEntries(fields.map((field) => [ofLine[field], source[ofLine[field]]]));
  const merged = { ...line, ...times };
  const worked = minutesOf(calcHours(merged));
  if (!hasNewHours || !fields.length || fields.length === timeFields.length || worked === undefined) return times;
  const isSlip = isNight(merged) && !isNight(source);
  return { ...times, rcact: isSlip ? line.rcact : String(worked / 60) };
}

/** No break is the same as one of 0 hours. */
export const differs = (field: TimeField, one: Partial<LineTimes>, other: Partial<LineTimes>): boolean => {
  const [before = '', after = ''] = [one[ofLine[field]], other[ofLine[field]]];
  return isDuration(field) ? Number(before) !== Number(after) : before !== after;
};

/** Whether these times would take the place of others that the line has of its own. */
export const replaces = (news: Partial<LineTimes>, line: LineTimes): boolean =>
  timeFields.some((field) => news[ofLine[field]] !== undefined && !isBlank(field, line) && differs(field, line, news));

/** Which of an action's times others have taken the place of. One that it lacked before is new to its whole crew. */
export function replacedTimes(before: Diary, after: Diary): TimeField[] {
  const [old, now] = [timesOfAction(before), timesOfAction(after)];
  const missing = lacking(old);
  return timeFields.filter((field) => !missing.includes(field) && differs(field, old, now));
}

/** Which of these times the line has from the action. The hours of who left at another time are his own. */
export const sharedTimes = (line: LineTimes, action: LineTimes, fields: readonly TimeField[]): TimeField[] =>
  fields.filter((field) => !differs(field, line, action) && (!isDuration(field) || !differs('finish', line, action)));
