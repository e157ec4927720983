import { search } from '#core/toolkit/search/search';
import { DataSource } from '#core/view/lists/dataSource';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { trackLatestCall } from '#values/trackLatest';
import { completeFinishedDiaryEntries } from './completion';
import { addCrewConfirmations } from './confirmation';
import type { DiaryListRow } from './listRow';
import { addObjectCounts } from './objectCounts';
import { readOwnDiaryEntries } from './ownEntries';
import type { DiaryQuery } from './ranges';

const SEARCH_ID = 'diarySearch';
const searchColumns = ['rpidnumber', 'dddesc', 'dddate', 'ddtime', 'ddtype', 'ddassigned'] as const;

export const diaryListRows = new DataSource<DiaryListRow>({
  key: ({ diary }) => diary.tableID,
  search: searchColumns.map((column) => (row: DiaryListRow) => row.diary[column]),
});

export const diaryListState = createState({
  query: 'today' as DiaryQuery,
  showCompleted: false,
  /** From the address of the page. `entryHandlers.ts` has a table of the purposes. */
  purpose: '',
  readonly: 'no',
  /** The letter of the diary that was opened, such as "W" for the warehouse. */
  diaryLetter: '',
});

export const readLastQuery = (): DiaryQuery => search.getSearch<DiaryQuery>(SEARCH_ID) ?? 'today';

const startLoad = trackLatestCall();

type RowUpdater = (rows: DiaryListRow[]) => Promise<DiaryListRow[]>;

/**
 * Each updater adds something to the rows, such as whether the crew has confirmed the work. If an updater fails, the
 * rows are shown without its result. If the list is loaded again in the meantime, nothing is shown.
 *
 * The IDs of the entries are also stored for the workflow, which leads the crew from one entry to the next.
 */
async function showRows(loading: Promise<DiaryListRow[]>, rowUpdaters: RowUpdater[]): Promise<void> {
  const isNewest = startLoad();
  let rows = await loading;
  for (const updateRows of rowUpdaters) rows = (await updateRows(rows).catch(remcost.err)) ?? rows;
  if (!isNewest()) return;
  diaryListRows.set(rows);
  const entryIds = rows.flatMap(({ diary: { ddid: entryId } }) => entryId || []);
  bb.set('diaries', entryIds);
}

export function listDiaryEntries(query = diaryListState.query): Promise<void> {
  diaryListState.query = query;
  search.setSearch(SEARCH_ID, query);
  return showRows(readOwnDiaryEntries(query, diaryListState.diaryLetter, diaryListState.showCompleted), [
    addCrewConfirmations,
    addObjectCounts,
    completeFinishedDiaryEntries,
  ]);
}

/**
 * An entry that the user has just completed stays in the list. Unlike `listDiaryEntries`, this doesn't complete
 * entries, because the user may have just reopened one.
 */
export function refreshDiaryEntries(): Promise<void> {
  const listedIds = new Set(diaryListRows.rows.map(({ diary: entry }) => entry.tableID));
  const isVisible = ({ diary: entry }: DiaryListRow) => {
    const isCompleted = entry.ddcompleted === 'Y';
    return diaryListState.showCompleted || !isCompleted || listedIds.has(entry.tableID);
  };
  const withCompleted = true;
  const ownEntries = readOwnDiaryEntries(diaryListState.query, diaryListState.diaryLetter, withCompleted);
  return showRows(
    ownEntries.then((rows) => rows.filter(isVisible)),
    [addCrewConfirmations, addObjectCounts],
  );
}

export function clearDiaryEntries(): void {
  startLoad(); // ignore the result of a load that is still running
  diaryListRows.clear();
}
