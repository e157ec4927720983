import { mapCommand } from '#core/maps/mapButton';
import { jobAddress } from '#core/summary/places';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { askWeek, rangeCaption } from '#core/toolkit/search/ranges';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import type { PageEvent } from '#core/view/pages/page';
import { isWeek } from '#records/base/dateRange';
import { isYes } from '#session/codes';
import { clear, entries, get, listing, rememberedWish, takeUpdates } from './listing';
import { endOf } from './listRow';
import { askedFor } from './ranges';
import { isReceiving, receive } from './receive';
import { work } from './work';

/** Outlives a logout: signing in has brought the day's work already. */
let diaryAlreadyLoad = false;

async function chooseWeek(): Promise<void> {
  const week = await askWeek();
  if (week) await get(week);
}

const shownWeek = (): string => rangeCaption(isWeek(listing.wish) ? listing.wish : 'week');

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
  if (conditions) await get(conditions);
}

function flipCompleted(): Promise<void> {
  listing.showCompleted = !listing.showCompleted;
  message.popup(listing.showCompleted ? 'Search set to show All Tasks' : 'Search set to show Incomplete Tasks Only');
  return get();
}

const day = (text: string, range: 'today' | 'tomorrow'): Command => ({
  text,
  caption: () => rangeCaption(range),
  pressed: () => listing.wish === range,
  run: () => get(range),
});

const ranges: Command[] = [
  day('Today', 'today'),
  day('Tomorrow', 'tomorrow'),
  { text: 'Week', caption: shownWeek, pressed: () => isWeek(listing.wish), run: chooseWeek },
  { text: 'Search', icon: 'search', pressed: () => Array.isArray(listing.wish), run: askSearch },
];

/** Of the jobs only: an entry's own "From" may be "Depot, bay 2", and one unknown address leaves the whole map empty. */
const places = () =>
  entries.view.map((row) => ({
    name: row.diary.dddesc,
    address: jobAddress(row.removal, endOf(row) === 't' ? 't' : 'f'),
  }));

const commands: Command[] = [
  {
    text: 'Complete',
    icon: () => (listing.showCompleted ? 'ticked' : 'unticked'),
    pressed: () => listing.showCompleted,
    run: flipCompleted,
  },
  { ...mapCommand(places), iconOnly: true },
  { text: 'Refresh', icon: 'refresh', iconOnly: true, enabled: () => !isReceiving.value, run: () => receive('Force') },
];

/** The Daily Diary: the user's own entries, from which the day's work starts. */
export const diarySearchForm = {
  entries,
  ranges,
  commands,
  ...work,

  async show({ params, visit, isReturn }: PageEvent): Promise<void> {
    const { call = '', readonly = 'no', diary = '' } = params;
    Object.assign(listing, { call, readonly, kind: diary.toUpperCase() });
    // Who comes back from an entry finds the list that he left.
    const asked = isReturn ? undefined : askedFor(params);
    visit.enableNavigation(false);
    await visit.keep(get(asked && asked !== 'edit' ? asked : rememberedWish()).finally(() => visit.enableNavigation()));
    visit.afterSync(({ kind, result, jobs }) => result && (jobs.length || kind === 'JobSync') && takeUpdates());
    if (asked === 'edit') void attempt('Search', askSearch);
    if (!diaryAlreadyLoad || isYes('ResyncDiaryEveryTime')) void attempt('Diary', receive);
    diaryAlreadyLoad = true;
  },

  hide: clear,

  reset(): void {
    Object.assign(listing, { wish: 'today', showCompleted: false });
  },
};
