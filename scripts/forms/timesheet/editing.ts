import { hasTasks } from '#core/navigation/workflow/dayTasks';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import type { Diary, Remcost } from '#database/rows';
import { putBack } from '#records/diary/crewNames';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { agreed } from './agreed';
import { correctCrew, fillIn, overwrite } from './corrections';
import { takeOff } from './crewLists';
import { changedTimes, crewTimes } from './crewTimes';
import { crewOf, isOfDay, type LineRow, type TimesheetLine } from './lines';
import { sendMessage } from './messages';
import { listedLines, reload, rows, state } from './sheet';
import { isBlank, lacking, replacedTimes, replaces, takenOver, timesOfAction } from './takenOver';
import { ofAction, ofLine, timeFields, timesOf } from './timeFields';

/** Asks before an action's times follow those of its crew, and names the old and the new ones. */
async function updateAction({ tableID }: Diary, edited: Remcost): Promise<void> {
  const read = async () => {
    const [action] = await diary.getByTid(tableID);
    const crew = action && isOfDay(edited, action) ? await crewOf(action) : [];
    const times = crewTimes(edited, crew);
    return { action, times, crew, changes: action && times ? changedTimes(action, times) : [] };
  };
  const questionOf = ({ crew, changes }: Awaited<ReturnType<typeof read>>): string => {
    if (!changes.length) return '';
    const atWork = edited.rcfinish ? crew.flatMap((line) => (line.rcfinish ? [] : line.rcno)) : [];
    const note = atWork.length ? ['', translate('Without a finish so far: %1', atWork.join(', '))] : [];
    return [translate('Do you want to update diary times with these values?'), '', ...changes, ...note].join('\n');
  };
  const asked = { title: 'Update Diary record?', buttons: ['Update', 'Cancel'] };
  const found = await agreed(read, questionOf, asked);
  if (!found?.action) return;
  // The end that a colleague enters for the whole action counts more than that of the lines which this device knows.
  const before = timesOfAction(found.action);
  const missing = before.rcfinish ? [] : timeFields.filter((field) => isBlank(field, before));
  const _filled = missing.map((field) => ofAction[field]);
  await diary.save({ tableID, ...found.times, _filled });
  await reload();
}

/** As they are now. With a finish, a line of yesterday leaves the list, and its message is still to be sent. */
async function asStored(listed: readonly LineRow[]): Promise<LineRow[]> {
  const lines = await remcost.getByTids(listed.map((row) => row.remcost.tableID));
  return lines.flatMap((line, place) => {
    const row = listedLines().find(({ remcost: shown }) => shown.tableID === line?.tableID) ?? listed[place];
    return line && row ? { ...row, remcost: { ...line, rpidnumber: row.remcost.rpidnumber } } : [];
  });
}

async function editLine(row: LineRow): Promise<void> {
  const { remcost: listed, diary: action } = row;
  const stored = async () => (await remcost.getByTid(listed.tableID))[0];
  const line = await stored();
  if (!line) return reload();
  const { fields, opened, standing } = timesOf<Remcost>(ofLine);
  const answer = await dynamicModal.open<Remcost>({
    title: 'Edit Item',
    table: 'Remcost',
    item: line,
    buttons: { del: line.rcno },
    opened,
    preSave: async (entered, item, changed) => standing(entered, item, changed, await stored()),
    values: [
      { text: 'Name', value: 'rcno', disabled: true },
      { text: 'Date', value: 'rcdate', type: 'date', disabled: true },
      ...fields,
      { text: 'Quantity', value: 'rcqty', type: 'number', step: '1' },
    ],
  });
  if (!answer) return;
  const { tableID = line.tableID } = answer.row;
  if (answer.how === 'deleted') await takeOff(line);
  else if (tableID !== line.tableID) await putBack(line);
  await reload();
  if (answer.how !== 'saved') return;
  if (action) await updateAction(action, { ...line, ...answer.row });
  await sendMessage(await asStored([{ ...row, remcost: { ...line, tableID } }]), state.isJob);
}

/**
 * The action's crew gets its times. What a line has of its own is replaced only when the user says so, and where those of
 * the action were corrected, only what the line had from it.
 */
async function updateRemcost(before: Diary, action: Diary): Promise<void> {
  const listed = listedLines().filter(({ remcost: line }) => line.ddid === action.ddid && isOfDay(line, action));
  const times = timesOfAction(action);
  const filled = (await crewOf(action)).map((line) => {
    const missing = lacking(line);
    return [line, takenOver(line, times, missing, missing.includes('actual'))] as const;
  });
  await fillIn(filled);
  await reload();
  if (await (replacedTimes(before, action).length ? correctCrew(before, action) : giveAll(action))) await reload();
  await sendMessage(await asStored(listed), true);
}

/** Where nobody has said when the action ended, its crew keep their own finish and hours. */
const giveAll = (action: Diary): Promise<boolean> =>
  overwrite(async () => {
    const [stored = action] = await diary.getByTid(action.tableID);
    const times = timesOfAction(stored);
    const given = timeFields.filter((field) => stored.ddfinish || !isBlank(field, times));
    return (await crewOf(stored)).map((line) => [line, takenOver(line, times, given, true)] as const);
  });

async function editAction(listed: Diary): Promise<void> {
  const stored = async () => (await diary.getByTid(listed.tableID))[0];
  const action = await stored();
  if (!action) return reload();
  const { fields, opened, standing } = timesOf<Diary>(ofAction);
  const answer = await dynamicModal.open<Diary>({
    title: 'Edit Item',
    table: 'Diary',
    item: action,
    buttons: { del: action.dddesc },
    opened,
    preSave: async (row, item, changed) => standing(row, item, changed, await stored()),
    values: [
      { text: 'Description', value: 'dddesc', disabled: true },
      { text: 'Date', value: 'dddate', type: 'date', disabled: true },
      { text: 'OnSite', value: 'ddonsite', type: 'time' },
      ...fields,
    ],
  });
  if (answer?.how === 'deleted') await reload();
  if (answer?.how !== 'saved') return;
  // The entry at work stays the current one: its remaining tasks must not be ticked on another's list.
  await setCurrentDiary(hasTasks(current.diary) ? current.diary.tableID : action.tableID);
  await updateRemcost({ ...action, ...answer.before }, { ...action, ...answer.row });
}

export function edit(row = rows.selected): Promise<unknown> {
  if (!row) return message.alert('Please select a Record to Edit first', { title: 'Select Record' });
  return row.remcost ? editLine(row) : editAction(row.diary);
}

/** What a line or an action doesn't say is not copied: who has finished is not at work again for it. */
function copying(source: Remcost | Diary): (target: Remcost) => Partial<Remcost> {
  const isLine = 'rcstart' in source;
  const times = isLine ? source : timesOfAction(source);
  const silent = lacking(times);
  const said = timeFields.filter((field) => !silent.includes(field) && (isLine || times[ofLine[field]]));
  return (target) => takenOver(target, times, said, !said.includes('actual'));
}

/** One person may be on two visits of the day, or still on yesterday's: each of his lines says on which. */
const named = ({ remcost: line, diary: action }: LineRow) => {
  const day = line.rcdateiso === dates.toIso() ? '' : dates.display(line.rcdateiso);
  return { ...line, visit: dashed(translate(action?.dddesc || line.rcdesc), day, line.rcstart || action?.ddtime) };
};

/** Who was there in the morning has not worked the same hours again on the visit of the afternoon. */
const ofSameVisit = ({ remcost: line, diary: action }: TimesheetLine): Remcost[] =>
  listedLines().flatMap(({ remcost: other }) =>
    other.ddid === (line ?? action).ddid && (line ? other.rcdateiso === line.rcdateiso : isOfDay(other, action))
      ? other
      : [],
  );

async function chooseTargets(): Promise<readonly Remcost[] | undefined> {
  const looks = { line: 'rcno', subline: 'visit', translate: false } as const;
  const rows = listedLines().map(named);
  const entries = { rows, result: 'tableID', isAlternate: true, ...looks } as const;
  return (await globalLookup.pickMany<(typeof rows)[number]>(entries))?.rows;
}

/** Who has no times yet gets the copied ones; who has others keeps them, unless the user says so. */
export async function copySelect(source = rows.selected): Promise<unknown> {
  if (!source) return message.alert('Please select a record to copy first', { title: 'Select Record' });
  const how = await choose(['Copy to All Records', 'Copy to Selected Records']);
  if (!how) return;
  const targets = how === 'Copy to All Records' ? ofSameVisit(source) : await chooseTargets();
  if (!targets) return;
  // Others may have entered theirs since the list was read.
  const read = async () => {
    const { remcost: line, diary: action } = source;
    const [stored] = await (line ? remcost.getByTid(line.tableID) : diary.getByTid(action.tableID));
    const lines = await remcost.getByTids(targets.map(({ tableID }) => tableID));
    const copied = stored && copying(stored);
    return lines.flatMap((target) => (target && copied ? [[target, copied(target)] as const] : []));
  };
  await fillIn((await read()).filter(([target, news]) => !replaces(news, target)));
  await overwrite(read);
  return reload();
}
