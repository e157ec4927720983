import { hasTasks } from '#core/navigation/workflow/dayTasks';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import type { Diary, Remcost } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { overwrite } from './corrections';
import { putBack, takeOff } from './crewLists';
import { changedTimes, crewTimes } from './crewTimes';
import type { LineRow, TimesheetLine } from './lines';
import { sendMessage } from './messages';
import { listedLines, reload, rows, state } from './sheet';
import { isBlank, lacking, replaces, takenOver, timesOfAction } from './takenOver';
import { ofAction, ofLine, timeFields, timesOf } from './timeFields';

/** Asks before an action's times follow those of its crew, and names the old and the new ones. */
async function updateAction({ tableID }: Diary, edited: Remcost): Promise<void> {
  const [action] = await diary.getByTid(tableID);
  if (!action) return;
  const times = crewTimes(edited, await remcost.get({ ddid: action.ddid, type: 'Labour,Vehicle' }));
  const changes = times ? changedTimes(action, times) : [];
  if (!changes.length) return;
  const question = [translate('Do you want to update diary times with these values?'), '', ...changes].join('\n');
  if (!(await message.agrees(question, { title: 'Update Diary record?', buttons: ['Update', 'Cancel'] }))) return;
  await diary.save({ tableID, ...times });
  await reload();
}

async function editLine({ remcost: listed, diary: action }: LineRow): Promise<void> {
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
    preSave: async (row, item, changed) => standing(row, item, changed, await stored()),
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
  await sendMessage(
    listedLines().filter((row) => row.remcost.tableID === tableID),
    state.isJob,
  );
}

/** The action's crew gets its times; what a line has of its own is replaced only when the user says so. */
async function updateRemcost(action: Diary): Promise<void> {
  const lines = action.ddid ? await remcost.get({ ddid: action.ddid, type: 'Labour,Vehicle' }) : [];
  // Where nobody has said when the action ended, its crew keep their own finish and hours.
  const times = timesOfAction(action);
  const given = timeFields.filter((field) => action.ddfinish || !isBlank(field, times));
  const filled = lines.map((line) => {
    const missing = lacking(line);
    return { tableID: line.tableID, ...takenOver(line, times, missing, missing.includes('actual')) };
  });
  await remcost.save(filled);
  await reload();
  const conflicting = lines.flatMap((line, place) =>
    given.some((field) => !lacking(line).includes(field)) ? { ...line, ...filled[place] } : [],
  );
  if (await overwrite(conflicting.map((line) => [line, takenOver(line, times, given, true)]))) await reload();
  await sendMessage(
    listedLines().filter((row) => row.remcost.ddid === action.ddid),
    true,
  );
}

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
  await updateRemcost({ ...action, ...answer.row });
}

export function edit(row = rows.selected): Promise<unknown> {
  if (!row) return message.alert('Please select a Record to Edit first', { title: 'Select Record' });
  return row.remcost ? editLine(row) : editAction(row.diary);
}

/** What a line or an action doesn't say is not copied: who has finished is not at work again for it. */
function copying({ remcost: line, diary: action }: TimesheetLine): (target: Remcost) => Partial<Remcost> {
  const source = line ?? timesOfAction(action);
  const silent = lacking(source);
  const said = timeFields.filter((field) => !silent.includes(field) && (line || source[ofLine[field]]));
  return (target) => takenOver(target, source, said, !said.includes('actual'));
}

/** One person may be on two visits of the day: each of his lines says on which. */
const named = ({ remcost: line, diary: action }: LineRow) => ({
  ...line,
  visit: dashed(translate(action?.dddesc || line.rcdesc), line.rcstart || action?.ddtime),
});

/** Who has no times yet gets the copied ones; who has others keeps them, unless the user says so. */
export async function copySelect(source = rows.selected): Promise<unknown> {
  if (!source) return message.alert('Please select a record to copy first', { title: 'Select Record' });
  const how = await choose(['Copy to All Records', 'Copy to Selected Records']);
  if (!how) return;
  const all = listedLines().map(named);
  const looks = { line: 'rcno', subline: 'visit', translate: false } as const;
  const entries = { rows: all, result: 'tableID', isAlternate: true, ...looks } as const;
  const targets =
    how === 'Copy to All Records' ? all : (await globalLookup.pickMany<(typeof all)[number]>(entries))?.rows;
  if (!targets) return;
  const copied = copying(source);
  const changes = targets.map((target) => [target, copied(target)] as const);
  const replacing = changes.filter(([target, news]) => replaces(news, target));
  const filling = changes.filter((change) => !replacing.includes(change));
  await remcost.save(filling.map(([{ tableID }, news]) => ({ ...news, tableID })));
  await overwrite(replacing);
  return reload();
}
