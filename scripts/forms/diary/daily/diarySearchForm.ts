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

/**
 * Whether the office was asked for entries since the app has started. This is not reset at a logout, because signing in
 * fetches them.
 */
let diaryAlreadyLoad = false;

async function chooseWeek(): Promise<void> {
  const week = await askWeek();
  if (week) await listEntries(week);
}

const weekCaption = (): string => rangeCaption(isWeekName(listState.query) ? listState.query : 'week');

/** Opens the search form and lists the entries that match. */
async function searchEntries(): Promise<void> {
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

function toggleCompleted(): Promise<void> {
  listState.showCompleted = !listState.showCompleted;
  message.popup(listState.showCompleted ? 'Search set to show All Tasks' : 'Search set to show Incomplete Tasks Only');
  return listEntries();
}

const createDayCommand = (text: string, range: 'today' | 'tomorrow'): Command => ({
  text,
  caption: () => rangeCaption(range),
  pressed: () => listState.query === range,
  run: () => listEntries(range),
});

/** The buttons that select the days of the list. */
const ranges: Command[] = [
  createDayCommand('Today', 'today'),
  createDayCommand('Tomorrow', 'tomorrow'),
  { text: 'Week', caption: weekCaption, pressed: () => isWeekName(listState.query), run: chooseWeek },
  { text: 'Search', icon: 'search', pressed: () => Array.isArray(listState.query), run: searchEntries },
];

/**
 * Returns the places for the map. It only uses the addresses of the jobs. An entry may have a text such as "Depot, bay
 * 2" in place of an address, and the map stays empty if it doesn't know one of the addresses.
 */
const getMapPlaces = () =>
  entries.visibleRows.map((row) => ({
    name: row.diary.dddesc,
    address: jobAddress(row.removal, workplaceOf(row) === 't' ? 't' : 'f'),
  }));

/**
 * The buttons next to the search box: show completed entries, show the places on a map, and ask the office for updates.
 */
const commands: Command[] = [
  {
    text: 'Complete',
    icon: () => (listState.showCompleted ? 'ticked' : 'unticked'),
    pressed: () => listState.showCompleted,
    run: toggleCompleted,
  },
  { ...mapCommand(getMapPlaces), iconOnly: true },
  {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    enabled: () => !isReceiving.value,
    run: () => receiveEntries('Force'),
  },
];

/** The daily diary: the user's own diary entries. The crew starts the day's work from here. */
export const diarySearchForm = {
  entries,
  ranges,
  commands,
  ...entryHandlers,

  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    const { call = '', readonly = 'no', diary = '' } = params;
    Object.assign(listState, { call, readonly, kind: diary.toUpperCase() });
    // A user who returns from an entry sees the same list as before.
    const requestedRange = isReturn ? undefined : parseRange(params);
    const query = requestedRange && requestedRange !== 'edit' ? requestedRange : readLastQuery();
    visit.enableNavigation(false);
    await visit.throwIfEnded(listEntries(query).finally(() => visit.enableNavigation()));
    visit.onSyncEnd(({ kind, result, jobs }) => result && (jobs.length || kind === 'JobSync') && refreshEntries());
    if (requestedRange === 'edit') void attempt('Search', searchEntries);
    if (!diaryAlreadyLoad || isSettingOn('ResyncDiaryEveryTime')) void attempt('Diary', receiveEntries);
    diaryAlreadyLoad = true;
  },

  hide: clearEntries,

  reset(): void {
    Object.assign(listState, { query: 'today', showCompleted: false });
  },
};
