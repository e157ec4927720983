import { message } from '#core/view/layers/message';
import type { Diary, Remcost } from '#database/rows';
import { bothDates } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { dates } from '#session/formats/dates';
import { shownHours } from '#session/formats/figures';
import { translate } from '#session/language/translation';
import { takenOver, timesOfAction } from './takenOver';
import { type Columns, following, ofAction, ofLine, timeFields } from './timeFields';

/**
 * A row's times once its start or its hours have been corrected in a form that shows no more of them. Where they would
 * move the finish, which the user doesn't see, only what he has entered changes.
 */
function corrected<R extends object>(columns: Columns<R>, row: R, entered: Partial<R>): Partial<R> {
  const follows = following(columns, row, entered, columns.actual in entered ? 'actual' : 'start');
  return { ...entered, ...(!(columns.finish in follows) && follows) };
}

export const correctedAction = (action: Diary, entered: Partial<Pick<Diary, 'ddtime' | 'ddhoursact'>>) =>
  corrected<Diary>(ofAction, action, entered);

export const correctedLine = (line: Remcost, rcact: string | undefined) => corrected<Remcost>(ofLine, line, { rcact });

const dayOf = ({ rcdateiso, rcstart, rcfinish, rcact }: Remcost, withDay: boolean): string => {
  const hours = Number(rcact) ? ` (${shownHours(rcact)})` : '';
  return `${withDay ? `${dates.display(rcdateiso)} ` : ''}${rcstart}–${rcfinish}${hours}`;
};

/** Who gets other times is named with his old and his new ones: somebody may have left early, and is paid by them. */
function namedChange(line: Remcost, news: Partial<Remcost>): string[] {
  const withDay = !!news.rcdateiso;
  const [before, after] = [dayOf(line, withDay), dayOf({ ...line, ...news }, withDay)];
  return before === after ? [] : [`${line.rcno}: ${before} → ${after}`];
}

/** Gives these lines other times than their own, if the user says so. */
export async function overwrite(changes: readonly (readonly [Remcost, Partial<Remcost>])[]): Promise<boolean> {
  if (!changes.length) return false;
  const question = translate(
    'Some labour items for this diary action have conflicting values. Do you wish to update these items as well?',
  );
  const text = [question, '', ...changes.flatMap(([line, news]) => namedChange(line, news))].join('\n').trim();
  if (!(await message.agrees(text, { title: 'Update all labour items?', buttons: ['Yes', 'Cancel'] }))) return false;
  await remcost.save(changes.map(([{ tableID }, news]) => ({ ...news, tableID })));
  return true;
}

/** Who has his day and times from the action gets the corrected ones; who came later or left earlier keeps his. */
export async function correctCrew(before: Diary, after: Diary): Promise<void> {
  const [old, now] = [timesOfAction(before), timesOfAction(after)];
  const moved = timeFields.filter((field) => old[ofLine[field]] && old[ofLine[field]] !== now[ofLine[field]]);
  const isOtherDay = after.dddateiso !== before.dddateiso && !!after.dddateiso;
  if (!(moved.length || isOtherDay) || !after.ddid) return;
  const crew = await remcost.get({ ddid: after.ddid, type: 'Labour,Vehicle' });
  const changes = crew.flatMap((line) => {
    const own = moved.filter((field) => line[ofLine[field]] === old[ofLine[field]]);
    const goesAlong = isOtherDay && line.rcdateiso === before.dddateiso;
    if (!own.length && !goesAlong) return [];
    const day = goesAlong ? bothDates({ rcdateiso: after.dddateiso }) : {};
    return [[line, { ...takenOver(line, now, own, true), ...day }] as const];
  });
  await overwrite(changes);
}
