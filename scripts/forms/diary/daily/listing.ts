import { search } from '#core/toolkit/search/search';
import { DataSource } from '#core/view/lists/dataSource';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { drawable } from '#session/current';
import { newest } from '#values/newest';
import { withCompletion } from './completion';
import { withConfirmation } from './confirmation';
import type { DiaryListRow } from './listRow';
import { withCounts } from './objectCounts';
import { ownEntries } from './ownEntries';
import type { Wish } from './ranges';

const SEARCH = 'diarySearch';
const searched = ['rpidnumber', 'dddesc', 'dddate', 'ddtime', 'ddtype', 'ddassigned'] as const;

export const entries = new DataSource<DiaryListRow>({
  key: ({ diary }) => diary.tableID,
  search: searched.map((column) => (row: DiaryListRow) => row.diary[column]),
});

export const listing = drawable({
  wish: 'today' as Wish,
  showCompleted: false,
  /** Of the page address: who has opened the diary, and which one. */
  call: '',
  readonly: 'no',
  kind: '',
});

export const rememberedWish = (): Wish => search.getSearch<Wish>(SEARCH) ?? 'today';

const startLoad = newest();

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
export function get(wish = listing.wish): Promise<void> {
  listing.wish = wish;
  search.setSearch(SEARCH, wish);
  return fill(ownEntries(wish, listing.kind, listing.showCompleted), [withConfirmation, withCounts, withCompletion]);
}

/** What the office sends leaves alone what the user has just done: an entry that he completed stays, one that he reopened too. */
export function takeUpdates(): Promise<void> {
  const inSight = new Set(entries.rows.map(({ diary }) => diary.tableID));
  const stays = ({ diary }: DiaryListRow) =>
    listing.showCompleted || diary.ddcompleted !== 'Y' || inSight.has(diary.tableID);
  const coming = ownEntries(listing.wish, listing.kind, true).then((rows) => rows.filter(stays));
  return fill(coming, [withConfirmation, withCounts]);
}

export function clear(): void {
  startLoad();
  entries.clear();
}
