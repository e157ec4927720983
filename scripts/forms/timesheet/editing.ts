import { hasTasks } from '#core/navigation/workflow/dayTasks';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import type { Diary, Remcost } from '#database/rows';
import { putBack } from '#records/diary/crewNames';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { isOtherVisit, unlessMoved } from '#records/diary/movedVisits';
import { isOfDay, onTheirJobs } from '#records/items/crewLines';
import { bothDates } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { current, setDiary } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';
import { agreed } from './agreed';
import { correctCrew, crewTimesFrom, filledIn, overwrite } from './corrections';
import { takeOff } from './crewLists';
import { changedTimes, crewTimes } from './crewTimes';
import { crewOf, type LineRow, sameVisit, type TimesheetLine, withVisits } from './lines';
import { sendMessage } from './messages';
import { listedLines, reload, rows, state } from './sheet';
import { isBlank, lacking, replacedTimes, replaces, takenOver, timesOfAction } from './takenOver';
import { ofAction, ofLine, timeFields, timesOf } from './timeFields';

/** Asks before an action's times follow those of its crew, and names the old and the new ones. */
async function updateAction({ tableID }: Diary, edited: Remcost): Promise<void> {
  const read = async () => {
    const [action] = await diary.getByTid(tableID);
    const booked = action && isOfDay(edited, action) ? await crewOf(action) : [];
    // A truck takes no break: where people were there, the hours are theirs.
    const people = booked.filter(({ rctype }) => rctype === 'Labour');
    const crew = people.length ? people : booked;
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

/** As they are now, on the job to which the office may have moved them. */
const asStored = async (lines: readonly Remcost[]): Promise<LineRow[]> => {
  const stored = await remcost.getByTids(lines.map(({ tableID }) => tableID));
  return withVisits(await onTheirJobs(stored.flatMap((line) => line ?? [])));
};

/** Hours count for the day for which they are entered, also when the office moves the line meanwhile. */
function onItsDay(row: Partial<Remcost>, { rcdate, rcdateiso }: Remcost, now?: Remcost): Partial<Remcost> {
  if (!now || now.rcdateiso === rcdateiso) return row;
  const { _entered = [] } = row as { _entered?: readonly string[] };
  const dated = { ...row, rcdate, rcdateiso, _entered: [..._entered, 'rcdate', 'rcdateiso'] };
  return dated;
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
    async preSave(entered, item, changed) {
      const now = await stored();
      const row = standing(entered, item, changed, now);
      if (changed.includes('rcdate')) return { ...row, ...bothDates(row) };
      return changed.some((column) => column !== 'rcqty') ? onItsDay(row, line, now) : row;
    },
    values: [
      { text: 'Name', value: 'rcno', disabled: true },
      // Time that belongs to no visit may have been forgotten on its day.
      { text: 'Date', value: 'rcdate', type: 'date', disabled: !!action, validate: { req: !!line.rcdateiso } },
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
  await sendMessage(await asStored([{ ...line, tableID }]), state.isJob);
}

/**
 * What a line of the crew has of its own is replaced only when the user says so, and where the times of the action were
 * corrected, only what the line had from it.
 */
async function updateRemcost(before: Diary, action: Diary, listed: readonly Remcost[]): Promise<void> {
  // An action that was saved as it stood brings nothing along.
  await remcost.save(await crewTimesFrom(action));
  await reload();
  if (await (replacedTimes(before, action).length ? correctCrew(before, action) : giveAll(action))) await reload();
  await sendMessage(await asStored(listed), true);
}

/** Where nobody has said when the action ended, its crew keep their own finish and hours. */
const giveAll = (action: Diary): Promise<boolean> =>
  overwrite(async () => {
    const stored = await sameVisit(action);
    const times = timesOfAction(stored);
    const given = timeFields.filter((field) => stored.ddfinish || !isBlank(field, times));
    return (await crewOf(stored)).map((line) => [line, takenOver(line, times, given, true)] as const);
  });

const listedCrew = (action: Pick<Diary, 'ddid' | 'dddateiso'>): Remcost[] =>
  listedLines().flatMap(({ remcost: line }) => (line.ddid === action.ddid && isOfDay(line, action) ? line : []));

async function editAction({ tableID }: Diary): Promise<void> {
  const stored = async () => (await diary.getByTid(tableID))[0];
  const action = await stored();
  if (!action) return reload();
  const { fields, opened, standing } = timesOf<Diary>(ofAction);
  const listed = listedCrew(action);
  let entered: Partial<Diary> = {};
  // Who has worked on the day that was shown gets its times, although the entry has none of them.
  const shownDay = (saved: Partial<Diary>): Diary => ({
    ...action,
    ...(isOtherVisit(action, saved) ? entered : saved),
  });
  const answer = await dynamicModal.open<Diary>({
    title: 'Edit Item',
    table: 'Diary',
    item: action,
    buttons: { del: action.dddesc },
    opened,
    async preSave(row, item, changed) {
      const now = await stored();
      entered = standing(row, item, changed, now);
      return now ? unlessMoved(entered, item, now, changed) : entered;
    },
    following: async (saved) => ({ Remcost: await crewTimesFrom(shownDay(saved)) }),
    values: [
      { text: 'Description', value: 'dddesc', disabled: true },
      { text: 'Date', value: 'dddate', type: 'date', disabled: true },
      { text: 'OnSite', value: 'ddonsite', type: 'time' },
      ...fields,
    ],
  });
  if (answer?.how === 'deleted') {
    if (current.diary.tableID === tableID) setDiary();
    await reload();
  }
  if (answer?.how !== 'saved') return;
  // The entry at work stays the current one: its remaining tasks must not be ticked on another's list.
  await setCurrentDiary(hasTasks(current.diary) ? current.diary.tableID : action.tableID);
  const before = isOtherVisit(action, answer.row) ? action : { ...action, ...answer.before };
  await updateRemcost(before, shownDay(answer.row), listed);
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
  const day = line.rcdateiso === dates.workDay() ? '' : dates.display(line.rcdateiso);
  const start = measures.clock(line.rcstart || action?.ddtime || '');
  return { ...line, visit: dashed(translate(action?.dddesc || line.rcdesc), day, start) };
};

/** Who was there in the morning has not worked the same hours again on the visit of the afternoon. */
const ofSameVisit = ({ remcost: line, diary: action }: TimesheetLine): Remcost[] =>
  listedCrew(line ? { ddid: line.ddid, dddateiso: line.rcdateiso } : action);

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
  await remcost.save(filledIn((await read()).filter(([target, news]) => !replaces(news, target))));
  await overwrite(read);
  return reload();
}
