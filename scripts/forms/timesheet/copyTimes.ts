import type { DiaryEntry, JobLine } from '#database/rows';
import { toWholeMinutes, workedHours } from '#values/time/hours';
import { diaryEntryTimeColumns, lineTimeColumns, timeFields } from './timeFields';
import { isFinishBeforeStart, type TimeField } from './times';

type LineTimes = Pick<JobLine, (typeof lineTimeColumns)[TimeField]> & Partial<Pick<JobLine, 'rcdateiso'>>;

export const toLineTimes = (entry: DiaryEntry): LineTimes =>
  Object.fromEntries(
    timeFields.map((field) => [lineTimeColumns[field], entry[diaryEntryTimeColumns[field]]]),
  ) as unknown as LineTimes;

const isDuration = (field: TimeField): boolean => field === 'breaks' || field === 'actual';

const isBlank = (field: TimeField, times: LineTimes): boolean =>
  isDuration(field) ? !(Number(times[lineTimeColumns[field]]) > 0) : !times[lineTimeColumns[field]];

/** If only the break is empty, nothing is missing: there was no break. */
export function findMissingTimes(times: LineTimes): TimeField[] {
  const missingFields = timeFields.filter((field) => isBlank(field, times));
  return missingFields.join() === 'breaks' ? [] : missingFields;
}

/** Only these times are copied to other lines, so that nobody loses a time. */
export function findEnteredTimes(times: LineTimes): TimeField[] {
  const missingFields = findMissingTimes(times);
  return timeFields.filter((field) => !missingFields.includes(field));
}

const isOvernight = ({ rcstart: start, rcfinish: finish }: LineTimes): boolean =>
  isFinishBeforeStart({ start, finish });

/** If the finish is before the start by mistake, the worked hours don't match. */
function hasOvernightHours(times: LineTimes): boolean {
  const { rcstart: start, rcfinish: finish, rcbreaks: breakHours, rcact: hours, rcdateiso: day } = times;
  const expectedHours = workedHours(start, finish, breakHours, day) ?? 0;
  return isOvernight(times) && toWholeMinutes(hours) === toWholeMinutes(expectedHours);
}

/**
 * If only some of the times are copied, the worked hours are recalculated.
 *
 * The copied finish may be before the start that the line already has. For example, the finish 16:30 is copied to a
 * line that starts at 18:00. Then the worked hours don't change, unless the source or the line is a night shift.
 */
export function copyTimes(line: LineTimes, source: LineTimes, fields = findEnteredTimes(source)): Partial<LineTimes> {
  const copiedTimes = Object.fromEntries(
    fields.map((field) => [lineTimeColumns[field], source[lineTimeColumns[field]]]),
  );
  const newTimes = { ...line, ...copiedTimes };
  const { rcstart: start, rcfinish: finish, rcbreaks: breakHours, rcdateiso: day } = newTimes;
  const newHours = workedHours(start, finish, breakHours, day);
  const isPartialCopy = fields.length > 0 && fields.length < timeFields.length;
  if (!isPartialCopy || newHours === undefined) return copiedTimes;
  const isContradictory = isOvernight(newTimes) && !isOvernight(source) && !hasOvernightHours(line);
  return { ...copiedTimes, rcact: isContradictory ? line.rcact : String(newHours) };
}

/** Worked hours that somebody has entered stay. */
export function fillMissingTimes(line: LineTimes, source: LineTimes): Partial<LineTimes> {
  const missingFields = findMissingTimes(line);
  const newTimes = copyTimes(line, source, missingFields);
  return missingFields.includes('actual') ? newTimes : { ...newTimes, rcact: line.rcact };
}

/** An empty break is the same as one of 0 hours. */
export const isDifferentTime = (field: TimeField, a: Partial<LineTimes>, b: Partial<LineTimes>): boolean => {
  const { [lineTimeColumns[field]]: valueOfA = '' } = a;
  const { [lineTimeColumns[field]]: valueOfB = '' } = b;
  return isDuration(field) ? Number(valueOfA) !== Number(valueOfB) : valueOfA !== valueOfB;
};

export const hasConflictingTimes = (newTimes: Partial<LineTimes>, line: LineTimes): boolean =>
  timeFields.some(
    (field) =>
      newTimes[lineTimeColumns[field]] !== undefined && !isBlank(field, line) && isDifferentTime(field, line, newTimes),
  );
