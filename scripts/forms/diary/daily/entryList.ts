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

/** The rows of the daily diary. */
export const diaryListRows = new DataSource<DiaryListRow>({
  key: ({ diary }) => diary.tableID,
  search: searchColumns.map((column) => (row: DiaryListRow) => row.diary[column]),
});

export const diaryListState = createState({
  query: 'today' as DiaryQuery,
  showCompleted: false,
  /** For what the diary was opened, according to the address of the page: "daily" for the day's work, or "global". */
  call: '',
  readonly: 'no',
  /** The letter of the diary that was opened, such as "W" for the warehouse. */
  kind: '',
});

export const readLastQuery = (): DiaryQuery => search.getSearch<DiaryQuery>(SEARCH_ID) ?? 'today';

const startLoad = trackLatestCall();

type LoadStep = (rows: DiaryListRow[]) => Promise<DiaryListRow[]>;

/**
 * Shows the rows after they have gone through all steps, such as `addConfirmations`. If a step fails, the rows are
 * shown without its result. The ids of the entries are also stored for the workflow, which leads from one entry to the
 * next.
 */
async function showRows(loading: Promise<DiaryListRow[]>, steps: LoadStep[]): Promise<void> {
  const isNewest = startLoad();
  let rows = await loading;
  for (const step of steps) rows = (await step(rows).catch(remcost.err)) ?? rows;
  if (!isNewest()) return;
  diaryListRows.set(rows);
  bb.set(
    'diaries',
    rows.flatMap(({ diary }) => diary.ddid || []),
  );
}

/** Lists the entries on this device that match a query, and completes those whose tasks are finished. */
export function listDiaryEntries(query = diaryListState.query): Promise<void> {
  diaryListState.query = query;
  search.setSearch(SEARCH_ID, query);
  return showRows(readOwnDiaryEntries(query, diaryListState.kind, diaryListState.showCompleted), [
    addCrewConfirmations,
    addObjectCounts,
    completeFinishedDiaryEntries,
  ]);
}

/**
 * Updates the list after a sync. Unlike `listEntries`, it respects what the user has just done: an entry that they have
 * completed stays in the list, and one that they have reopened is not completed again.
 */
export function refreshDiaryEntries(): Promise<void> {
  const listedIds = new Set(diaryListRows.rows.map(({ diary }) => diary.tableID));
  const isVisible = ({ diary }: DiaryListRow) =>
    diaryListState.showCompleted || diary.ddcompleted !== 'Y' || listedIds.has(diary.tableID);
  const loading = readOwnDiaryEntries(diaryListState.query, diaryListState.kind, true).then((rows) =>
    rows.filter(isVisible),
  );
  return showRows(loading, [addCrewConfirmations, addObjectCounts]);
}

export function clearDiaryEntries(): void {
  startLoad();
  diaryListRows.clear();
}
