import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { ColumnOf, DynamicModalField, Form } from '#core/toolkit/editor/field';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { choose } from '#core/view/layers/actionSheet';
import { message } from '#core/view/layers/message';
import type { Diary, Remcost } from '#database/rows';
import { setCurrentDiary } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { getSetting } from '#session/codes';
import { hours } from '#values/hours';
import type { LineRow, TimesheetLine } from './lines';
import { sendMessage } from './messages';
import { listedLines, reload, rows, state } from './sheet';
import { endsBeforeStart, recompute, type TimeField, type Times } from './times';

type Columns<R> = Record<TimeField, ColumnOf<R>>;

const ofLine = { start: 'rcstart', breaks: 'rcbreaks', finish: 'rcfinish', actual: 'rcact' } as const;
const ofAction = { start: 'ddtime', breaks: 'ddbreak', finish: 'ddfinish', actual: 'ddhoursact' } as const;
const timeFields = Object.keys(ofLine) as TimeField[];

const isYes = async (text: string, title: string, buttons?: string[]) =>
  (await message.confirm(text, { title, buttons })) === 1;

/** The four fields that follow one another, and the step that puts them right when the form opens. */
function timesOf<R>(columns: Columns<R>) {
  let overnight: boolean | undefined;
  const minutes = (form: Form<R>, field: TimeField) => Number(hours.hoursToMinutes(form.number(columns[field])));
  const read = (form: Form<R>): Times => ({
    start: form.get(columns.start),
    finish: form.get(columns.finish),
    breaks: minutes(form, 'breaks'),
    actual: minutes(form, 'actual'),
    overnight,
  });
  const editValues = async (form: Form<R>, changed: TimeField) => {
    if (changed === 'finish' && endsBeforeStart(read(form))) {
      overnight ??= await isYes(
        'Do you wish for this action to continue overnight, into the next day?',
        'Continue Overnight?',
      );
    }
    const times = recompute(read(form), changed);
    overnight = times.overnight;
    for (const field of timeFields) {
      const value = times[field];
      form.set(columns[field], typeof value === 'number' ? hours.minutesToHours(value) : value);
    }
  };
  const step = ((Number(getSetting('TimesheetInterval').value) || 15) / 100).toFixed(2);
  const field = (text: string, name: TimeField): DynamicModalField<R> => ({
    text,
    value: columns[name],
    onChange: (form) => editValues(form, name),
    ...(name === 'start' || name === 'finish'
      ? { type: 'time' }
      : { type: 'hour', convert: 'hours', disabled: true, step }),
  });
  return {
    fields: [field('Start', 'start'), field('Break', 'breaks'), field('Finish', 'finish'), field('Actual', 'actual')],
    async opened(form: Form<R>) {
      // "00:00" is what an unknown finish was stored as: only hours beside it make it a night's work.
      const stored = read(form);
      if (endsBeforeStart(stored)) overnight = stored.finish !== '00:00' || stored.actual > 0 || undefined;
      else for (const name of ['breaks', 'actual'] as const) await editValues(form, name);
    },
  };
}

async function editLine({ remcost: line, diary: action }: LineRow): Promise<void> {
  const { fields, opened } = timesOf<Remcost>(ofLine);
  const answer = await dynamicModal.open<Remcost>({
    title: 'Edit Item',
    table: 'Remcost',
    item: line,
    buttons: { del: true },
    opened,
    values: [
      { text: 'Name', value: 'rcno', disabled: true },
      { text: 'Date', value: 'rcdate', type: 'date', disabled: true },
      ...fields,
      { text: 'Quantity', value: 'rcqty', type: 'number', step: '1' },
    ],
  });
  if (!answer) return;
  await reload();
  if (answer.how !== 'saved') return;
  const { rcstart, rcfinish, rcbreaks, rcact } = { ...line, ...answer.row };
  const question = 'Do you want to update diary times with these values?';
  if (action && (await isYes(question, 'Update Diary record?', ['Update', 'Cancel']))) {
    const durations = { ddbreak: String(Number(rcbreaks)), ddhoursact: String(Number(rcact)) };
    await diary.save({ tableID: action.tableID, ddtime: rcstart, ddfinish: rcfinish, ...durations });
    await reload();
  }
  const listed = listedLines();
  const place = listed.findIndex((row) => row.remcost.tableID === line.tableID);
  await sendMessage(place < 0 ? [] : listed.slice(place).filter((row) => row.remcost.ddid === line.ddid), state.isJob);
}

const lacks = (line: Remcost, field: TimeField): boolean =>
  field === 'start' || field === 'finish' ? !line[ofLine[field]] : !(Number(line[ofLine[field]]) > 0);

const timesFrom = (action: Diary, fields: readonly TimeField[]): Partial<Remcost> =>
  Object.fromEntries(fields.map((field) => [ofLine[field], action[ofAction[field]]]));

/** The action's crew gets its times; what a line has of its own is replaced only when the user says so. */
async function updateRemcost(action: Diary): Promise<void> {
  const lines = action.ddid ? await remcost.get({ ddid: action.ddid, type: 'Labour,Vehicle' }) : [];
  const missing = (line: Remcost) => timeFields.filter((field) => lacks(line, field));
  await remcost.save(lines.map((line) => ({ tableID: line.tableID, ...timesFrom(action, missing(line)) })));
  await reload();
  const conflicting = lines.filter((line) => missing(line).length < timeFields.length);
  const question =
    'Some labour items for this diary action have conflicting values. Do you wish to update these items as well?';
  if (conflicting.length && (await isYes(question, 'Update all labour items?', ['Yes', 'Cancel']))) {
    await remcost.save(conflicting.map(({ tableID }) => ({ tableID, ...timesFrom(action, timeFields) })));
    await reload();
  }
  await sendMessage(
    listedLines().filter((row) => row.remcost.ddid === action.ddid),
    true,
  );
}

async function editAction(action: Diary): Promise<void> {
  const { fields, opened } = timesOf<Diary>(ofAction);
  const answer = await dynamicModal.open<Diary>({
    title: 'Edit Item',
    table: 'Diary',
    item: action,
    buttons: { del: true },
    opened,
    values: [
      { text: 'Description', value: 'dddesc', disabled: true },
      { text: 'Date', value: 'dddate', type: 'date', disabled: true },
      { text: 'OnSite', value: 'ddonsite', type: 'time' },
      ...fields,
    ],
  });
  if (answer?.how === 'deleted') await reload();
  if (answer?.how !== 'saved') return;
  await setCurrentDiary(action.tableID);
  await updateRemcost({ ...action, ...answer.row });
}

export function edit(row = rows.selected): Promise<unknown> {
  if (!row) return message.alert('Please select a Record to Edit first', { title: 'Select Record' });
  return row.remcost ? editLine(row) : editAction(row.diary);
}

/** What an action has left empty says nothing about its crew; a line is copied as it is. */
function copiedTimes({ remcost: line, diary: action }: TimesheetLine): Partial<Remcost> {
  if (line) return Object.fromEntries(Object.values(ofLine).map((column) => [column, line[column]]));
  return timesFrom(
    action,
    timeFields.filter((field) => action[ofAction[field]]),
  );
}

export async function copySelect(source = rows.selected): Promise<unknown> {
  if (!source) return message.alert('Please select a record to copy first', { title: 'Select Record' });
  const how = await choose(['Copy to All Records', 'Copy to Selected Records']);
  if (!how) return;
  const all = listedLines().map((row) => row.remcost);
  const entries = { rows: all, line: 'rcno', result: 'tableID', isAlternate: true, translate: false } as const;
  const targets = how === 'Copy to All Records' ? all : (await globalLookup.pickMany<Remcost>(entries))?.rows;
  if (!targets) return;
  await remcost.save(targets.map(({ tableID }) => ({ tableID, ...copiedTimes(source) })));
  return reload();
}
