import { mapCommand } from '#core/maps/mapButton';
import { jobAddress } from '#core/summary/places';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { askWeek, rangeCaption } from '#core/toolkit/search/ranges';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { isWeekName } from '#records/base/dateRange';
import { isSettingOn } from '#session/codes';
import { entryHandlers } from './entryHandlers';
import { clearEntries, entries, listEntries, listState, readLastQuery, refreshEntries } from './entryList';
import { workplaceOf } from './listRow';
import { parseRange } from './ranges';
import { isReceiving, receiveEntries } from './receive';

/** Outlives a logout: signing in has brought the day's work already. */
let diaryAlreadyLoad = false;

async function chooseWeek(): Promise<void> {
  const week = await askWeek();
  if (week) await listEntries(week);
}

const shownWeek = (): string => rangeCaption(isWeekName(listState.query) ? listState.query : 'week');

async function askSearch(): Promise<void> {
  const conditions = await dynamicModal.search<'Diary'>({
    values: [
      { text: 'Date', value: 'dddateiso', type: 'date', range: true, group: 'Details' },
      { text: 'Number', value: 'rpidnumber', range: true },
      { text: 'Desc', value: 'dddesc' },
      { text: 'Assigned', value: 'ddassigned', lookup: { filter: 'Payemp', column: 'ccode' } },
      { text: 'Branch', value: 'ddbranch', lookup: { filter: 'Branch', column: 'ccode' } },
    ],
  });
  if (conditions) await listEntries(conditions);
}

function flipCompleted(): Promise<void> {
  listState.showCompleted = !listState.showCompleted;
  message.popup(listState.showCompleted ? 'Search set to show All Tasks' : 'Search set to show Incomplete Tasks Only');
  return listEntries();
}

const day = (text: string, range: 'today' | 'tomorrow'): Command => ({
  text,
  caption: () => rangeCaption(range),
  pressed: () => listState.query === range,
  run: () => listEntries(range),
});

const ranges: Command[] = [
  day('Today', 'today'),
  day('Tomorrow', 'tomorrow'),
  { text: 'Week', caption: shownWeek, pressed: () => isWeekName(listState.query), run: chooseWeek },
  { text: 'Search', icon: 'search', pressed: () => Array.isArray(listState.query), run: askSearch },
];

/** Of the jobs only: an entry's own "From" may be "Depot, bay 2", and one unknown address leaves the whole map empty. */
const places = () =>
  entries.visibleRows.map((row) => ({
    name: row.diary.dddesc,
    address: jobAddress(row.removal, workplaceOf(row) === 't' ? 't' : 'f'),
  }));

const commands: Command[] = [
  {
    text: 'Complete',
    icon: () => (listState.showCompleted ? 'ticked' : 'unticked'),
    pressed: () => listState.showCompleted,
    run: flipCompleted,
  },
  { ...mapCommand(places), iconOnly: true },
  {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    enabled: () => !isReceiving.value,
    run: () => receiveEntries('Force'),
  },
];

/** The Daily Diary: the user's own entries, from which the day's work starts. */
export const diarySearchForm = {
  entries,
  ranges,
  commands,
  ...entryHandlers,

  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    const { call = '', readonly = 'no', diary = '' } = params;
    Object.assign(listState, { call, readonly, kind: diary.toUpperCase() });
    // Who comes back from an entry finds the list that he left.
    const asked = isReturn ? undefined : parseRange(params);
    visit.enableNavigation(false);
    await visit.throwIfEnded(
      listEntries(asked && asked !== 'edit' ? asked : readLastQuery()).finally(() => visit.enableNavigation()),
    );
    visit.onSyncEnd(({ kind, result, jobs }) => result && (jobs.length || kind === 'JobSync') && refreshEntries());
    if (asked === 'edit') void attempt('Search', askSearch);
    if (!diaryAlreadyLoad || isSettingOn('ResyncDiaryEveryTime')) void attempt('Diary', receiveEntries);
    diaryAlreadyLoad = true;
  },

  hide: clearEntries,

  reset(): void {
    Object.assign(listState, { query: 'today', showCompleted: false });
  },
};
