import type { Diary, Remcost } from '#database/rows';
import { workedHours } from '#values/time/hours';
import { entryTimeColumns, lineTimeColumns, timeFields } from './timeFields';
import { isFinishBeforeStart, type TimeField } from './times';

type LineTimes = Pick<Remcost, (typeof lineTimeColumns)[TimeField]> & Partial<Pick<Remcost, 'rcdateiso'>>;

/** An action's times in the columns of a line. */
export const entryTimes = (action: Diary): LineTimes =>
  Object.fromEntries(
    timeFields.map((field) => [lineTimeColumns[field], action[entryTimeColumns[field]]]),
  ) as unknown as LineTimes;

const isDuration = (field: TimeField): boolean => field === 'breaks' || field === 'actual';

const isBlank = (field: TimeField, times: LineTimes): boolean =>
  isDuration(field) ? !(Number(times[lineTimeColumns[field]]) > 0) : !times[lineTimeColumns[field]];

/** What a line doesn't say of its own time. Beside worked hours, no break means that there was none. */
export function findMissingTimes(times: LineTimes): TimeField[] {
  const missing = timeFields.filter((field) => isBlank(field, times));
  return missing.join() === 'breaks' ? [] : missing;
}

/** What is empty takes nothing away from others. */
export function findEnteredTimes(times: LineTimes): TimeField[] {
  const missing = findMissingTimes(times);
  return timeFields.filter((field) => !missing.includes(field));
}

const isNight = ({ rcstart: start, rcfinish: finish }: LineTimes): boolean => isFinishBeforeStart({ start, finish });

/**
 * These times of an action or of another line. The hours of who keeps a start or a finish of his own follow from both; a
 * finish that is now before its start says nothing, unless the source is a night's work.
 */
export function copyTimes(line: LineTimes, source: LineTimes, fields = findEnteredTimes(source)): Partial<LineTimes> {
  const times = Object.fromEntries(fields.map((field) => [lineTimeColumns[field], source[lineTimeColumns[field]]]));
  const merged = { ...line, ...times };
  const worked = workedHours(merged.rcstart, merged.rcfinish, merged.rcbreaks, merged.rcdateiso);
  if (!fields.length || fields.length === timeFields.length || worked === undefined) return times;
  const isSlip = isNight(merged) && !isNight(source);
  return { ...times, rcact: isSlip ? line.rcact : String(worked) };
}

/** The times that a line lacks; hours that somebody has entered stand. */
export function fillMissingTimes(line: LineTimes, source: LineTimes): Partial<LineTimes> {
  const missing = findMissingTimes(line);
  const times = copyTimes(line, source, missing);
  return missing.includes('actual') ? times : { ...times, rcact: line.rcact };
}

/** No break is the same as one of 0 hours. */
export const isDifferentTime = (field: TimeField, one: Partial<LineTimes>, other: Partial<LineTimes>): boolean => {
  const [before = '', after = ''] = [one[lineTimeColumns[field]], other[lineTimeColumns[field]]];
  return isDuration(field) ? Number(before) !== Number(after) : before !== after;
};

/** Whether these times would take the place of others that the line has of its own. */
export const hasOtherTimes = (times: Partial<LineTimes>, line: LineTimes): boolean =>
  timeFields.some(
    (field) =>
      times[lineTimeColumns[field]] !== undefined && !isBlank(field, line) && isDifferentTime(field, line, times),
  );
