import { mapCommand } from '#core/maps/mapButton';
import { jobAddress } from '#core/summary/places';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { chooseWeekName, formatDateRange } from '#core/toolkit/search/ranges';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { isWeekName } from '#records/base/dateRange';
import { isSettingOn } from '#session/codes';
import { diaryEntryHandlers } from './entryHandlers';
import {
  clearDiaryEntries,
  diaryListRows,
  diaryListState,
  listDiaryEntries,
  readLastQuery,
  refreshDiaryEntries,
} from './entryList';
import { workplaceOf } from './listRow';
import { parseRange } from './ranges';
import { fetchDiaryEntries, isFetchingDiaryEntries } from './receive';

/**
 * Whether the office was asked for entries since the app has started. This is not reset at a logout, because signing in
 * fetches them.
 */
let diaryAlreadyLoad = false;

async function chooseWeek(): Promise<void> {
  const week = await chooseWeekName();
  if (week) await listDiaryEntries(week);
}

const weekCaption = (): string => formatDateRange(isWeekName(diaryListState.query) ? diaryListState.query : 'week');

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
  if (conditions) await listDiaryEntries(conditions);
}

function toggleCompleted(): Promise<void> {
  diaryListState.showCompleted = !diaryListState.showCompleted;
  message.popup(
    diaryListState.showCompleted ? 'Search set to show All Tasks' : 'Search set to show Incomplete Tasks Only',
  );
  return listDiaryEntries();
}

const createDayCommand = (text: string, range: 'today' | 'tomorrow'): Command => ({
  text,
  caption: () => formatDateRange(range),
  pressed: () => diaryListState.query === range,
  run: () => listDiaryEntries(range),
});

/** The buttons that select the days of the list. */
const ranges: Command[] = [
  createDayCommand('Today', 'today'),
  createDayCommand('Tomorrow', 'tomorrow'),
  { text: 'Week', caption: weekCaption, pressed: () => isWeekName(diaryListState.query), run: chooseWeek },
  { text: 'Search', icon: 'search', pressed: () => Array.isArray(diaryListState.query), run: searchEntries },
];

/**
 * Returns the places for the map. It only uses the addresses of the jobs. An entry may have a text such as "Depot, bay
 * 2" in place of an address, and the map stays empty if it doesn't know one of the addresses.
 */
const getMapPlaces = () =>
  diaryListRows.visibleRows.map((row) => ({
    name: row.diary.dddesc,
    address: jobAddress(row.removal, workplaceOf(row) === 't' ? 't' : 'f'),
  }));

/**
 * The buttons next to the search box: show completed entries, show the places on a map, and ask the office for updates.
 */
const commands: Command[] = [
  {
    text: 'Complete',
    icon: () => (diaryListState.showCompleted ? 'ticked' : 'unticked'),
    pressed: () => diaryListState.showCompleted,
    run: toggleCompleted,
  },
  { ...mapCommand(getMapPlaces), iconOnly: true },
  {
    text: 'Refresh',
    icon: 'refresh',
    iconOnly: true,
    enabled: () => !isFetchingDiaryEntries.value,
    run: () => fetchDiaryEntries('Force'),
  },
];

/** The daily diary: the user's own diary entries. The crew starts the day's work from here. */
export const diarySearchForm = {
  entries: diaryListRows,
  ranges,
  commands,
  ...diaryEntryHandlers,

  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    const { call = '', readonly = 'no', diary = '' } = params;
    Object.assign(diaryListState, { call, readonly, kind: diary.toUpperCase() });
    // A user who returns from an entry sees the same list as before.
    const requestedRange = isReturn ? undefined : parseRange(params);
    const query = requestedRange && requestedRange !== 'edit' ? requestedRange : readLastQuery();
    visit.enableNavigation(false);
    await visit.throwIfEnded(listDiaryEntries(query).finally(() => visit.enableNavigation()));
    visit.onSyncEnd(
      ({ kind, isSuccessful, jobs }) => isSuccessful && (jobs.length || kind === 'JobSync') && refreshDiaryEntries(),
    );
    if (requestedRange === 'edit') void attempt('Search', searchEntries);
    if (!diaryAlreadyLoad || isSettingOn('ResyncDiaryEveryTime')) void attempt('Diary', fetchDiaryEntries);
    diaryAlreadyLoad = true;
  },

  hide: clearDiaryEntries,

  reset(): void {
    Object.assign(diaryListState, { query: 'today', showCompleted: false });
  },
};
