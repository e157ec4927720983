import { html } from 'lit';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { Code, Diary, Remcost } from '#database/rows';
import { whereKnown } from '#records/base/filter';
import { code } from '#records/codes/code';
import { withResources } from '#records/diary/crewNames';
import { diary } from '#records/diary/diary';
import { isOtherVisit } from '#records/diary/movedVisits';
import { newItem } from '#records/items/adding/newItem';
import { isOfDay } from '#records/items/crewLines';
import { itemDate } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { blankRemoval, current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import * as diaryListTemplate from '#templates/diary/diaryListTemplate';
import { crewOf, isOpen, sameVisit } from './lines';
import { pickResources } from './resources/resourcePicker';
import { listedLines, reload, rows } from './sheet';
import { lacking, timesOfAction } from './takenOver';

/** The diary also keeps what was paid and written, on which nobody works. */
const RECORDS = 'Payment,Email,SMS,File';

/** Answers the highlighted action; an answer without one books the time on no action. */
async function pickAction(): Promise<{ action?: Diary } | undefined> {
  const actions = new DataSource<Diary>({
    sort: [{ by: 'dddateiso', descending: true }],
    search: ['dddesc', 'ddcomment'],
  });
  const wanted = { rp: current.removal.rnumber, typeNot: RECORDS, ...whereKnown({ mid: current.diary.ddid }) };
  await actions.load(diary.get(wanted));
  if (!actions.rows.length) {
    await message.alert('There are no operational diary records to allocate time to', { title: 'Action Cancelled' });
    return undefined;
  }
  if (actions.rows.length === 1) actions.select(actions.rows[0]);
  // A tap never takes the highlight away: on the only action, which has it already, the crew would be booked on none.
  const tap = (action: Diary) => actions.select(action);
  return modals.show((close) => ({
    id: 'addActions',
    title: 'Select Action',
    content: html`${list('timesheetDiaryList', { rows: actions, template: diaryListTemplate, tap, searchable: true, empty: '' })}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Select', run: () => close({ action: actions.selected }) },
    ],
  }));
}

/** The picker opens on the kind that it showed last. */
let lastType = 'Labour,Vehicle';

/** Who is booked on the action for its day already is not offered again. */
async function getResources(type: string, action?: Diary): Promise<Code[]> {
  const { rtype } = current.removal;
  const [codes, booked] = await Promise.all([
    code.get({ type, ...whereKnown({ showccopt: rtype }) }),
    action ? crewOf(action, 'Labour') : [],
  ]);
  const isFree = ({ ctype, ccode }: Code) => ctype !== 'Labour' || !booked.some(({ inid }) => inid === ccode);
  const place = ({ ctype, cnumber }: Code) => `${ctype} ${cnumber}`;
  return code.branchFilter(codes.filter(isFree)).sort((a, b) => place(a).localeCompare(place(b)));
}

/** An action that was moved keeps the times of the day on which somebody has worked on it before. */
async function saysItsDay(action: Diary): Promise<boolean> {
  const worked = (await remcost.get({ ddid: action.ddid, type: 'Labour,Vehicle' })).filter((line) => !isOpen(line));
  return !worked.length || worked.some((line) => isOfDay(line, action));
}

/** Who is booked only after the work has mostly worked as long as the others. */
async function timesOfOthers(action?: Diary): Promise<Partial<Remcost>> {
  const times = action && timesOfAction(action);
  if (!times || lacking(times).length || !(await saysItsDay(action))) return {};
  const worked = [times.rcstart, times.rcfinish].map((time = '') => measures.clock(time));
  const asked = { title: 'Times', buttons: ['Yes', 'No'], params: worked };
  return (await message.agrees('This work has ended. Did they work from %1 to %2 too?', asked)) ? times : {};
}

/** The lines and the action's own lists of crew and vehicles are written together, or not at all. */
export async function addResources(picks: readonly Code[], action?: Diary): Promise<void> {
  // The picker may have stood open for long: the office may have moved the action to another job, or another day.
  const now = picks.length && action ? await sameVisit(action) : undefined;
  const request = { ddid: action?.ddid, date: itemDate(action?.dddateiso || dates.workDay()), rp: now?.rpidnumber };
  const times = await timesOfOthers(now);
  const lines = picks.map((pick) => ({ ...newItem(pick, request, current.removal), ...times }));
  const stored = picks.length && action ? await diary.getByTid(action.tableID) : [];
  const booked = stored.filter((entry) => action && !isOtherVisit(action, entry));
  const Diary = await Promise.all(booked.map((entry) => withResources(entry, picks)));
  const added = await remcost.save(lines, { following: { Diary } });
  const day = action?.dddateiso;
  if (picks.length && day && day !== dates.workDay())
    message.popup(translate('Booked for %1', dates.display(day)), 'long');
  await reload(added);
}

export async function addToJob(): Promise<void> {
  const chosen = await pickAction();
  if (!chosen) return;
  await pickResources({
    types: { All: 'Labour,Vehicle', Labour: 'Labour', Vehicles: 'Vehicle' },
    first: lastType,
    read(type) {
      lastType = type;
      return getResources(type, chosen.action);
    },
    add: (picks) => addResources(picks, chosen.action),
  });
}

/** Time that belongs to no job, such as training: of the person whose line is selected, else the user's own. */
export async function addMisc(): Promise<unknown> {
  const line = rows.selected?.remcost;
  const { cdesc, inid, payid } = line?.rcno && line.rctype === 'Labour' ? { ...line, cdesc: line.rcno } : current.user;
  if (!cdesc) return message.alert('Please select an Employee to add time to first', { title: 'Select Record' });
  const picked = await globalLookup.pick({
    kind: 'Timesheet',
    line: 'cdesc',
    altline: 'ccode',
    result: 'cdesc',
    extrasearch: ['cbranch', 'cshowbrch'],
  });
  if (!picked?.value) return;
  const item = { ctype: 'Labour', cdesc: picked.value, cnumber: cdesc, inid: inid || '0', payid: payid || '0' };
  const [id] = await remcost.save(newItem(item, { date: itemDate(dates.workDay()) }, blankRemoval()));
  await reload();
  if (!listedLines().some((listed) => listed.remcost.tableID === id))
    message.popup('The time is saved, though this list does not show it.', 'long');
}
