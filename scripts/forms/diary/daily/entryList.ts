import { search } from '#core/toolkit/search/search';
import { DataSource } from '#core/view/lists/dataSource';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { trackLatest } from '#values/trackLatest';
import { completeFinishedEntries } from './completion';
import { addConfirmations } from './confirmation';
import type { DiaryListRow } from './listRow';
import { addObjectCounts } from './objectCounts';
import { readOwnEntries } from './ownEntries';
import type { DiaryQuery } from './ranges';

const SEARCH = 'diarySearch';
const searched = ['rpidnumber', 'dddesc', 'dddate', 'ddtime', 'ddtype', 'ddassigned'] as const;

export const entries = new DataSource<DiaryListRow>({
  key: ({ diary }) => diary.tableID,
  search: searched.map((column) => (row: DiaryListRow) => row.diary[column]),
});

export const listState = createState({
  query: 'today' as DiaryQuery,
  showCompleted: false,
  /** Of the page address: who has opened the diary, and which one. */
  call: '',
  readonly: 'no',
  kind: '',
});

export const readLastQuery = (): DiaryQuery => search.getSearch<DiaryQuery>(SEARCH) ?? 'today';

const startLoad = trackLatest();

type Step = (rows: DiaryListRow[]) => Promise<DiaryListRow[]>;

/** A step that fails costs only what it would have added. */
async function fill(coming: Promise<DiaryListRow[]>, steps: Step[]): Promise<void> {
  const isNewest = startLoad();
  let rows = await coming;
  for (const step of steps) rows = (await step(rows).catch(remcost.err)) ?? rows;
  if (!isNewest()) return;
  entries.set(rows);
  bb.set(
    'diaries',
    rows.flatMap(({ diary }) => diary.ddid || []),
  );
}

/** Lists what the device holds. */
export function listEntries(wish = listState.query): Promise<void> {
  listState.query = wish;
  search.setSearch(SEARCH, wish);
  return fill(readOwnEntries(wish, listState.kind, listState.showCompleted), [
    addConfirmations,
    addObjectCounts,
    completeFinishedEntries,
  ]);
}

/** What the office sends leaves alone what the user has just done: an entry that he completed stays, one that he reopened too. */
export function refreshEntries(): Promise<void> {
  const inSight = new Set(entries.rows.map(({ diary }) => diary.tableID));
  const stays = ({ diary }: DiaryListRow) =>
    listState.showCompleted || diary.ddcompleted !== 'Y' || inSight.has(diary.tableID);
  const coming = readOwnEntries(listState.query, listState.kind, true).then((rows) => rows.filter(stays));
  return fill(coming, [addConfirmations, addObjectCounts]);
}

export function clearEntries(): void {
  startLoad();
  entries.clear();
}
