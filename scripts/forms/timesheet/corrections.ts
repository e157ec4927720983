import type { Diary, Remcost } from '#database/rows';
import { bothDates } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { dates } from '#session/formats/dates';
import { shownHours } from '#session/formats/figures';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { agreed } from './agreed';
import { crewOf, isOpen, sameVisit } from './lines';
import { lacking, replacedTimes, sharedTimes, takenOver, timesOfAction } from './takenOver';
import { type Columns, following, ofLine } from './timeFields';

/**
 * A row's times once its start or its hours have been corrected in a form that shows no more of them. Where they would
 * move the finish, which the user doesn't see, only what he has entered changes.
 */
function corrected<R extends object>(columns: Columns<R>, row: R, entered: Partial<R>): Partial<R> {
  const follows = following(columns, row, entered, columns.actual in entered ? 'actual' : 'start');
  return { ...entered, ...(!(columns.finish in follows) && follows) };
}

export const correctedLine = (line: Remcost, rcact: string | undefined) => corrected<Remcost>(ofLine, line, { rcact });

/** Lines, each with the times that it gets. */
type Changes = readonly (readonly [Remcost, Partial<Remcost>])[];

const dayOf = ({ rcdateiso, rcstart, rcfinish, rcact }: Remcost, withDay: boolean): string => {
  const hours = Number(rcact) ? ` (${shownHours(rcact)})` : '';
  return `${withDay ? `${dates.display(rcdateiso)} ` : ''}${measures.clock(rcstart)}–${measures.clock(rcfinish)}${hours}`;
};

const breakOf = ({ rcbreaks }: Remcost): string => `${translate('Break')} ${shownHours(rcbreaks)}`;

/** Who gets other times is named with his old and his new ones: somebody may have left early, and is paid by them. */
function namedChange([line, news]: Changes[number]): string | undefined {
  const rows = [line, { ...line, ...news }];
  const shown = [rows.map((row) => dayOf(row, !!news.rcdateiso)), rows.map(breakOf)];
  const [before, after] = shown.find(([old, now]) => old !== now) ?? [];
  return before && `${line.rcno}: ${before} → ${after}`;
}

/** What gives lines times that nobody has entered for them: what a colleague enters meanwhile counts more. */
export const filledIn = (changes: Changes) =>
  changes.flatMap(([line, times]) => {
    const _filled = (Object.keys(times) as (keyof typeof times)[]).filter((column) => times[column] !== line[column]);
    return _filled.length ? [{ ...times, tableID: line.tableID, _filled }] : [];
  });

/** The action's crew gets the times that it lacks. */
export async function crewTimesFrom(action: Diary) {
  const times = timesOfAction(action);
  const filled = (await crewOf(action)).map((line) => {
    const missing = lacking(line);
    return [line, takenOver(line, times, missing, missing.includes('actual'))] as const;
  });
  return filledIn(filled);
}

/** Gives lines other times than their own, if the user says so. */
export async function overwrite(read: () => Promise<Changes>): Promise<boolean> {
  const question =
    'Some labour items for this diary action have conflicting values. Do you wish to update these items as well?';
  const changes = await agreed(
    async () => (await read()).filter(namedChange),
    (found) => (found.length ? [translate(question), '', ...found.map(namedChange)].join('\n') : ''),
    { title: 'Update all labour items?', buttons: ['Yes', 'Cancel'] },
  );
  if (!changes) return false;
  await remcost.save(changes.map(([{ tableID }, news]) => ({ ...news, tableID })));
  return true;
}

/**
 * Who has his day and times from the action gets the corrected ones; who came later or left earlier keeps his. When the
 * action goes to another day, what has been worked stays on the day of the work.
 */
export async function correctCrew(before: Diary, after: Diary): Promise<boolean> {
  if (!after.ddid) return false;
  return overwrite(async () => {
    const action = await sameVisit(after);
    const replaced = replacedTimes(before, action);
    const isOtherDay = action.dddateiso !== before.dddateiso && !!action.dddateiso;
    if (!replaced.length && !isOtherDay) return [];
    const crew = await crewOf(before);
    return crew
      .filter((line) => !isOtherDay || isOpen(line))
      .map((line) => {
        const own = sharedTimes(line, timesOfAction(before), replaced);
        const day = isOtherDay && line.rcdateiso === before.dddateiso && bothDates({ rcdateiso: action.dddateiso });
        return [line, { ...takenOver(line, timesOfAction(action), own, true), ...day }] as const;
      });
  });
}
