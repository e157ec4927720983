import type { Diary, Remcost } from '#database/rows';
import { workedHours } from '#values/time/hours';
import { diaryEntryTimeColumns, lineTimeColumns, timeFields } from './timeFields';
import { isFinishBeforeStart, type TimeField } from './times';

/** The times of a person or vehicle, in the columns of their line. */
type LineTimes = Pick<Remcost, (typeof lineTimeColumns)[TimeField]> & Partial<Pick<Remcost, 'rcdateiso'>>;

/** Returns the times of a diary entry in the columns of a line. */
export const toLineTimes = (entry: Diary): LineTimes =>
  Object.fromEntries(
    timeFields.map((field) => [lineTimeColumns[field], entry[diaryEntryTimeColumns[field]]]),
  ) as unknown as LineTimes;

const isDuration = (field: TimeField): boolean => field === 'breaks' || field === 'actual';

const isBlank = (field: TimeField, times: LineTimes): boolean =>
  isDuration(field) ? !(Number(times[lineTimeColumns[field]]) > 0) : !times[lineTimeColumns[field]];

/** Returns the times that a line lacks. If only the break is empty, the line is complete: there was no break. */
export function findMissingTimes(times: LineTimes): TimeField[] {
  const missingFields = timeFields.filter((field) => isBlank(field, times));
  return missingFields.join() === 'breaks' ? [] : missingFields;
}

/** Returns the times that a line has. Only these are copied to other lines, so that nobody loses a time. */
export function findEnteredTimes(times: LineTimes): TimeField[] {
  const missingFields = findMissingTimes(times);
  return timeFields.filter((field) => !missingFields.includes(field));
}

const isOvernight = ({ rcstart: start, rcfinish: finish }: LineTimes): boolean =>
  isFinishBeforeStart({ start, finish });

/**
 * Returns the change that copies times to a line, from a diary entry or from another line. If the line keeps its own
 * start or finish, its worked hours are recalculated.
 *
 * The copied finish may be before the line's own start, for example 16:30 and 18:00. Then the worked hours stay as they
 * are, unless the source is a night shift.
 */
export function copyTimes(line: LineTimes, source: LineTimes, fields = findEnteredTimes(source)): Partial<LineTimes> {
  const copiedTimes = Object.fromEntries(
    fields.map((field) => [lineTimeColumns[field], source[lineTimeColumns[field]]]),
  );
  const newTimes = { ...line, ...copiedTimes };
  const newHours = workedHours(newTimes.rcstart, newTimes.rcfinish, newTimes.rcbreaks, newTimes.rcdateiso);
  if (!fields.length || fields.length === timeFields.length || newHours === undefined) return copiedTimes;
  const isContradictory = isOvernight(newTimes) && !isOvernight(source);
  return { ...copiedTimes, rcact: isContradictory ? line.rcact : String(newHours) };
}

/** Returns the change that fills in the times that a line lacks. Worked hours that somebody has entered stay. */
export function fillMissingTimes(line: LineTimes, source: LineTimes): Partial<LineTimes> {
  const missingFields = findMissingTimes(line);
  const newTimes = copyTimes(line, source, missingFields);
  return missingFields.includes('actual') ? newTimes : { ...newTimes, rcact: line.rcact };
}

/** Whether a time differs. An empty break is the same as one of 0 hours. */
export const isDifferentTime = (field: TimeField, a: Partial<LineTimes>, b: Partial<LineTimes>): boolean => {
  const { [lineTimeColumns[field]]: valueOfA = '' } = a;
  const { [lineTimeColumns[field]]: valueOfB = '' } = b;
  return isDuration(field) ? Number(valueOfA) !== Number(valueOfB) : valueOfA !== valueOfB;
};

/** Whether new times would overwrite different ones that the line has already. */
export const hasConflictingTimes = (newTimes: Partial<LineTimes>, line: LineTimes): boolean =>
  timeFields.some(
    (field) =>
      newTimes[lineTimeColumns[field]] !== undefined && !isBlank(field, line) && isDifferentTime(field, line, newTimes),
  );
