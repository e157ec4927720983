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
 * Whether diary entries were downloaded since the app has started. This isn't reset when the user signs out, because
 * the next sign-in downloads them anyway.
 */
let diaryAlreadyLoad = false;

async function chooseWeek(): Promise<void> {
  const week = await chooseWeekName();
  if (week) await listDiaryEntries(week);
}

const weekCaption = (): string => formatDateRange(isWeekName(diaryListState.query) ? diaryListState.query : 'week');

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

const ranges: Command[] = [
  createDayCommand('Today', 'today'),
  createDayCommand('Tomorrow', 'tomorrow'),
  { text: 'Week', caption: weekCaption, pressed: () => isWeekName(diaryListState.query), run: chooseWeek },
  { text: 'Search', icon: 'search', pressed: () => Array.isArray(diaryListState.query), run: searchEntries },
];

/**
 * Uses the addresses of the jobs, because an entry may have a text such as "Depot, bay 2" in place of an address. If
 * one address can't be found, the map shows no places at all.
 */
const getMapPlaces = () =>
  diaryListRows.visibleRows.map((row) => {
    const { diary: entry, removal: job } = row;
    const isAtDestination = workplaceOf(row) === 't';
    return { name: entry.dddesc, address: jobAddress(job, isAtDestination ? 't' : 'f') };
  });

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

export const diarySearchForm = {
  entries: diaryListRows,
  ranges,
  commands,
  ...diaryEntryHandlers,

  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    const { call = '', readonly = 'no', diary = '' } = params;
    Object.assign(diaryListState, { purpose: call, readonly, diaryLetter: diary.toUpperCase() });
    // A user who returns from an entry sees the same list as before.
    const requestedRange = isReturn ? undefined : parseRange(params);
    const query = requestedRange && requestedRange !== 'edit' ? requestedRange : readLastQuery();
    visit.enableNavigation(false);
    await visit.throwIfEnded(listDiaryEntries(query).finally(() => visit.enableNavigation()));
    visit.onSyncEnd(({ kind, isSuccessful, jobs: updatedJobs }) => {
      // Diary entries without a job don't add to `updatedJobs`. They come with a request for some days ("JobSync").
      const mayHaveUpdates = updatedJobs.length > 0 || kind === 'JobSync';
      return isSuccessful && mayHaveUpdates && refreshDiaryEntries();
    });
    if (requestedRange === 'edit') void attempt('Search', searchEntries);
    if (!diaryAlreadyLoad || isSettingOn('ResyncDiaryEveryTime')) void attempt('Diary', fetchDiaryEntries);
    diaryAlreadyLoad = true;
  },

  hide: clearDiaryEntries,

  reset(): void {
    Object.assign(diaryListState, { query: 'today', showCompleted: false });
  },
};
