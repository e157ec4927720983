import { message } from '#core/view/dialogs/message';
import type { Diary, Remcost } from '#database/rows';
import { diary } from '#records/diary/diary';
import { isOnDayOfEntry } from '#records/items/crewLines';
import { remcost } from '#records/items/remcost';
import { formatHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { entryTimes, fillMissingTimes, findEnteredTimes, findMissingTimes, isDifferentTime } from './copyTimes';
import { readEntryCrew, resourceKeyOf } from './lines';
import { entryTimeColumns, lineTimeColumns } from './timeFields';

/** Lines, each with the times that it gets. */
type Changes = readonly (readonly [Remcost, Partial<Remcost>])[];

const dayOf = ({ rcstart, rcfinish, rcact }: Remcost): string =>
  `${measures.displayTime(rcstart)}–${measures.displayTime(rcfinish)}${Number(rcact) ? ` (${formatHours(rcact)})` : ''}`;

const breakOf = ({ rcbreaks }: Remcost): string => `${translate('Break')} ${formatHours(rcbreaks)}`;

/** Who gets other times is named with his old and his new ones: somebody may have left early, and is paid by them. */
function namedChange([line, times]: Changes[number]): string | undefined {
  const rows = [line, { ...line, ...times }];
  const [before, after] = [rows.map(dayOf), rows.map(breakOf)].find(([old, now]) => old !== now) ?? [];
  return before && `${line.rcno}: ${before} → ${after}`;
}

/** What gives lines times that nobody has entered for them: what a colleague enters meanwhile counts more. */
export const toFilledRows = (changes: Changes) =>
  changes.flatMap(([line, times]) => {
    const _defaultedColumns = (Object.keys(times) as (keyof typeof times)[]).filter(
      (column) => times[column] !== line[column],
    );
    return _defaultedColumns.length ? [{ ...times, tableID: line.tableID, _defaultedColumns }] : [];
  });

/** Hired men share a code: those of a visit begin together, or nobody has said when. Who goes twice begins later again. */
function areHired(one: Remcost, other: Remcost): boolean {
  const isSaid = one.rcstart && other.rcstart;
  return one.ddid === other.ddid && (isSaid ? one.rcstart === other.rcstart : one.rctype === 'Labour');
}

/** Nobody has worked the same hours twice: who has several of these lines gets a visit's times where they fit best. */
export function pickLinePerResource(
  lines: readonly Remcost[],
  ddid: string,
  { rcstart }: Pick<Remcost, 'rcstart'>,
): Remcost[] {
  const nearness = (line: Remcost) => 2 * Number(line.ddid === ddid) + Number(line.rcstart === rcstart);
  const nearest = lines.toSorted((a, b) => nearness(b) - nearness(a));
  return lines.filter((line) => {
    const first = nearest.find((other) => resourceKeyOf(other) === resourceKeyOf(line))!;
    return line === first || areHired(first, line);
  });
}

/** The action's crew gets the times that it lacks. A truck's second trip doesn't begin with the first. */
export async function deriveCrewTimes(action: Diary) {
  const [crew, times] = [await readEntryCrew(action), entryTimes(action)];
  const beginning = pickLinePerResource(crew, action.ddid, times);
  const lines = crew.filter((line) => line.rcstart || beginning.includes(line));
  return toFilledRows(lines.map((line) => [line, fillMissingTimes(line, times)]));
}

/** Gives lines other times than their own, if the user says so. */
export async function offerOverwrite(changes: Changes): Promise<void> {
  const named = changes.filter(namedChange);
  const question =
    'Some labour items for this diary action have conflicting values. Do you wish to update these items as well?';
  const text = [translate(question), '', ...named.map(namedChange)].join('\n');
  const asked = { title: 'Update all labour items?', buttons: ['Yes', 'Cancel'] };
  if (!named.length || !(await message.askYesNo(text, asked))) return;
  // He was asked about the times that stood here: where a line had none, a colleague may have entered some meanwhile.
  const filled = (line: Remcost) => findMissingTimes(line).map((field) => lineTimeColumns[field]);
  await remcost.save(
    named.map(([line, times]) => ({ ...times, tableID: line.tableID, _defaultedColumns: filled(line) })),
  );
}

const labels = { start: 'Start', breaks: 'Break', finish: 'Finish', actual: 'Actual' };

/** Asks whether an action takes over the times that a line was just saved with. */
export async function offerEntryUpdate({ tableID }: Diary, line: Remcost): Promise<void> {
  const [action] = await diary.getByTid(tableID);
  if (!action || !isOnDayOfEntry(line, action)) return;
  const before = entryTimes(action);
  const fields = findEnteredTimes(line);
  const changed = fields.filter((field) => isDifferentTime(field, before, line));
  if (!changed.length) return;
  const changes = changed.map((field) => {
    const show = field === 'start' || field === 'finish' ? measures.displayTime : formatHours;
    return `${translate(labels[field])}: ${show(before[lineTimeColumns[field]]) || '–'} → ${show(line[lineTimeColumns[field]])}`;
  });
  const text = [translate('Do you want to update diary times with these values?'), '', ...changes].join('\n');
  if (!(await message.askYesNo(text, { title: 'Update Diary record?', buttons: ['Update', 'Cancel'] }))) return;
  // The end that a colleague enters for the whole action counts more than that of one line.
  const _defaultedColumns = fields.map((field) => entryTimeColumns[field]);
  const times = Object.fromEntries(fields.map((field) => [entryTimeColumns[field], line[lineTimeColumns[field]]]));
  await diary.save({ tableID, ...times, _defaultedColumns });
}
