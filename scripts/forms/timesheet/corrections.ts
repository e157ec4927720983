import { message } from '#core/view/dialogs/message';
import type { Diary, Remcost } from '#database/rows';
import { diary } from '#records/diary/diary';
import { isOnAppointmentDay } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { measures } from '#session/formats/measures';
import { formatHours } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { fillMissingTimes, findEnteredTimes, findMissingTimes, isDifferentTime, toLineTimes } from './copyTimes';
import { readDiaryEntryCrew, resourceKeyOf } from './lines';
import { diaryEntryTimeColumns, lineTimeColumns } from './timeFields';

/** The line of a person or vehicle, and the times that it gets. */
type LineChange = readonly [line: Remcost, newTimes: Partial<Remcost>];

/** Returns for example "08:00–16:30 (8.00)", with the worked hours in brackets. */
const formatWorkingTime = ({ rcstart, rcfinish, rcact }: Remcost): string =>
  `${measures.displayTime(rcstart)}–${measures.displayTime(rcfinish)}${Number(rcact) ? ` (${formatHours(rcact)})` : ''}`;

const formatBreak = ({ rcbreaks }: Remcost): string => `${translate('Break')} ${formatHours(rcbreaks)}`;

/**
 * Describes a change for the user, such as "Jo: 08:00–12:15 (4.15) → 08:00–16:30 (8.00)". The break is only mentioned
 * if nothing else changes. Returns undefined if the user would see no difference.
 */
function describeChange([line, newTimes]: LineChange): string | undefined {
  const newLine = { ...line, ...newTimes };
  const [before, after] =
    [
      [formatWorkingTime(line), formatWorkingTime(newLine)],
      [formatBreak(line), formatBreak(newLine)],
    ].find(([oldText, newText]) => oldText !== newText) ?? [];
  return before && `${line.rcno}: ${before} → ${after}`;
}

/**
 * Returns the rows that store times which the app fills in by itself. The changed columns are saved as defaults: if a
 * colleague enters a time for the same person meanwhile, the colleague's time is kept.
 */
export const toAutoFilledRows = (changes: readonly LineChange[]) =>
  changes.flatMap(([line, newTimes]) => {
    const _defaultedColumns = (Object.keys(newTimes) as (keyof typeof newTimes)[]).filter(
      (column) => newTimes[column] !== line[column],
    );
    return _defaultedColumns.length ? [{ ...newTimes, tableID: line.tableID, _defaultedColumns }] : [];
  });

/**
 * Whether two lines with the same code and name stand for different people. Temporary workers share a code, and those
 * of one diary entry begin at the same time. A later start means that the same person works twice. If a start is
 * missing, two lines for people are two persons, but two lines for a vehicle are two trips.
 */
function areDifferentPeople(a: Remcost, b: Remcost): boolean {
  const haveStart = a.rcstart && b.rcstart;
  return a.ddid === b.ddid && (haveStart ? a.rcstart === b.rcstart : a.rctype === 'Labour');
}

/**
 * Returns the lines that get the times of a diary entry. Somebody who has several lines on that day gets them only
 * once, because nobody works the same hours twice: on the line of this entry (`ddid`), and if possible on one with the
 * same start.
 */
export function pickLinePerResource(
  lines: readonly Remcost[],
  ddid: string,
  { rcstart }: Pick<Remcost, 'rcstart'>,
): Remcost[] {
  const scoreOf = (line: Remcost) => 2 * Number(line.ddid === ddid) + Number(line.rcstart === rcstart);
  const bestFirst = lines.toSorted((a, b) => scoreOf(b) - scoreOf(a));
  return lines.filter((line) => {
    const bestLine = bestFirst.find((other) => resourceKeyOf(other) === resourceKeyOf(line))!;
    return line === bestLine || areDifferentPeople(bestLine, line);
  });
}

/**
 * Returns the changes that fill in the times which the crew of a diary entry lacks. The second trip of a vehicle is
 * left out until it has a start, because it doesn't begin with the first trip.
 */
export async function deriveCrewTimes(entry: Diary) {
  const crewLines = await readDiaryEntryCrew(entry);
  const timesOfEntry = toLineTimes(entry);
  const firstLines = pickLinePerResource(crewLines, entry.ddid, timesOfEntry);
  const linesToFill = crewLines.filter((line) => line.rcstart || firstLines.includes(line));
  return toAutoFilledRows(linesToFill.map((line) => [line, fillMissingTimes(line, timesOfEntry)]));
}

/**
 * Asks whether lines should get new times in place of their own, and saves them if the user agrees. The question lists
 * the old and the new times of each person, because somebody may really have left early, and is paid by these times.
 */
export async function offerTimeOverwrite(changes: readonly LineChange[]): Promise<void> {
  const visibleChanges = changes.filter(describeChange);
  const question =
    'Some labour items for this diary action have conflicting values. Do you wish to update these items as well?';
  const text = [translate(question), '', ...visibleChanges.map(describeChange)].join('\n');
  const options = { title: 'Update all labour items?', buttons: ['Yes', 'Cancel'] };
  if (!visibleChanges.length || !(await message.askYesNo(text, options))) return;
  // The user has only agreed to overwrite the times in the question. If a line had no time there, and a colleague has
  // entered one meanwhile, the colleague's time is kept.
  const missingColumnsOf = (line: Remcost) => findMissingTimes(line).map((field) => lineTimeColumns[field]);
  await remcost.save(
    visibleChanges.map(([line, newTimes]) => ({
      ...newTimes,
      tableID: line.tableID,
      _defaultedColumns: missingColumnsOf(line),
    })),
  );
}

const labels = { start: 'Start', breaks: 'Break', finish: 'Finish', actual: 'Actual' };

/** Asks whether a diary entry should get the times that were just saved for one person of its crew. */
export async function offerDiaryEntryUpdate({ tableID }: Diary, line: Remcost): Promise<void> {
  const [entry] = await diary.getByTid(tableID);
  if (!entry || !isOnAppointmentDay(line, entry)) return;
  const oldTimes = toLineTimes(entry);
  const enteredFields = findEnteredTimes(line);
  const changedFields = enteredFields.filter((field) => isDifferentTime(field, oldTimes, line));
  if (!changedFields.length) return;
  const changes = changedFields.map((field) => {
    const format = field === 'start' || field === 'finish' ? measures.displayTime : formatHours;
    const column = lineTimeColumns[field];
    return `${translate(labels[field])}: ${format(oldTimes[column]) || '–'} → ${format(line[column])}`;
  });
  const text = [translate('Do you want to update diary times with these values?'), '', ...changes].join('\n');
  if (!(await message.askYesNo(text, { title: 'Update Diary record?', buttons: ['Update', 'Cancel'] }))) return;
  // Saved as defaults, because times that a colleague enters for the whole entry are more reliable than those of one
  // person.
  const _defaultedColumns = enteredFields.map((field) => diaryEntryTimeColumns[field]);
  const newTimes = Object.fromEntries(
    enteredFields.map((field) => [diaryEntryTimeColumns[field], line[lineTimeColumns[field]]]),
  );
  await diary.save({ tableID, ...newTimes, _defaultedColumns });
}
