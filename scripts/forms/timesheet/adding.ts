import { html } from 'lit';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { Code, Diary } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { addResourceNames } from '#records/diary/crewNames';
import { diary } from '#records/diary/diary';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { createNewItem } from '#records/items/adding/newItem';
import { formatItemDate } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { blankRemoval, current } from '#session/current';
import { dates } from '#session/formats/dates';
import * as diaryListTemplate from '#templates/diary/diaryListTemplate';
import { readEntryCrew } from './lines';
import { pickResources } from './resources/resourcePicker';
import { reloadTimesheet, timesheetRows } from './timesheetList';

/** The diary also keeps what was paid and written, on which nobody works. */
const RECORDS = 'Payment,Email,SMS,File';

/** Answers the highlighted action; an answer without one books the time on no action. */
async function pickAction(): Promise<{ action?: Diary } | undefined> {
  const actions = new DataSource<Diary>({
    sort: [{ by: 'dddateiso', descending: true }],
    search: ['dddesc', 'ddcomment'],
  });
  const wanted = { rp: current.removal.rnumber, typeNot: RECORDS, ...omitBlank({ mid: current.diary.ddid }) };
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
    content: html`${list('timesheetDiaryList', { rows: actions, template: diaryListTemplate, onTap: tap, searchable: true, emptyText: '' })}`,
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
    code.get({ type, ...omitBlank({ showccopt: rtype }) }),
    action ? readEntryCrew(action, 'Labour') : [],
  ]);
  const isFree = ({ ctype, ccode }: Code) => ctype !== 'Labour' || !booked.some(({ inid }) => inid === ccode);
  const place = ({ ctype, cnumber }: Code) => `${ctype} ${cnumber}`;
  return code.branchFilter(codes.filter(isFree)).sort((a, b) => place(a).localeCompare(place(b)));
}

/** The lines and the action's own lists of crew and vehicles are written together, or not at all. */
export async function addResources(picks: readonly Code[], action?: Diary): Promise<void> {
  // The picker may have stood open for long: the office may have moved the action to another job, or another day.
  const [stored] = picks.length && action ? await diary.getByTid(action.tableID) : [];
  const booked = action && stored && !isOnOtherDay(action, stored) ? stored : undefined;
  const day = formatItemDate(action?.dddateiso || dates.workDay());
  const request = { ddid: action?.ddid, date: day, rp: (booked ?? action)?.rpidnumber };
  const lines = picks.map((pick) => createNewItem(pick, request, current.removal));
  await remcost.save(lines, { dependentRows: { Diary: booked ? [addResourceNames(booked, picks)] : [] } });
  await reloadTimesheet();
}

export async function pickResourcesForJob(): Promise<void> {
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
  const line = timesheetRows.selected?.remcost;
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
  await remcost.save(createNewItem(item, { date: formatItemDate(dates.workDay()) }, blankRemoval()));
  await reloadTimesheet();
}
