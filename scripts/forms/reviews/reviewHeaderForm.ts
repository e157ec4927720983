import { Review } from '#core/review/review';
import { showReview } from '#core/review/showReview';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { code } from '#records/codes/code';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { getBufferList, lists } from '#session/codes';
import { current, drawable } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { type Tile, tilesOf } from './tiles';

export type TitledTile = Tile & { title: string };

const state = drawable({ tiles: undefined as TitledTile[] | undefined, isAllDay: false });

const isAllDay = ({ AllDay }: PageQuery): boolean => AllDay === 'true';

async function titled(tile: Tile): Promise<TitledTile> {
  const { type, copy, riid } = tile;
  const [item] = riid ? await remcost.get([{ name: 'riid', op: 'key', val: riid }], { fields: ['rcdesc'] }) : [];
  const title = `${translate(type.cdesc || type.ccode)}${copy ? `-${copy}` : ''}${item ? ` (${translate(item.rcdesc)})` : ''}`;
  return { ...tile, title };
}

async function read(params: PageQuery): Promise<TitledTile[]> {
  const day = isAllDay(params) ? dates.toIso() : undefined;
  const filter = day ? { rpidnumber: day, sw: true, type: params.type } : { rp: current.removal.rnumber };
  const [rows, types] = await Promise.all([rating.get(filter), code.getByType('Rating Type')]);
  return Promise.all(tilesOf(rows, types, day).map(titled));
}

async function load(params: PageQuery = {}): Promise<void> {
  state.tiles = await currentVisit().keep(read(params));
}

function suitsJob({ ccode, cex, cextypes, cbranches, cdomtypes }: CodeRow): boolean {
  const { rtype, rbrch } = current.removal;
  return (
    cex !== 'Day' &&
    !(cextypes && lists(cextypes, rtype)) &&
    (!cbranches || lists(cbranches, rbrch)) &&
    (!cdomtypes || lists(cdomtypes, rtype)) &&
    getBufferList('Rating').some(({ cdefault }) => cdefault === ccode)
  );
}

async function addReviewType(): Promise<void> {
  const rows = getBufferList('Rating Type').filter(suitsJob);
  const picked = await globalLookup.pick({ rows, title: 'Review', line: 'cdesc', subline: 'ccode', result: 'ccode' });
  if (!picked || state.tiles?.some(({ type }) => type.ccode === picked.row.ccode)) return;
  const { removal, diary } = current;
  const request = { branch: diary.ddbranch || removal.rbrch, type: removal.rtype, action: diary.ddtype };
  const review = await currentVisit().keep(Review.open({ type: picked.row.ccode, key: removal.rnumber, request }));
  if (!review.rows.length) message.popup('None of its questions is meant for this job.');
  await load();
}

function clickMenu({ type, key, riid, title, entries }: TitledTile): Promise<boolean> {
  // A review of the whole job must not open as a blank one of the diary entry that was worked on last.
  const isOfWhole = entries.includes('') && !entries.includes(current.diary.ddid);
  return showReview({ type: type.ccode, title, key, riid, ...(isOfWhole && { isOfEntry: false }) });
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, shown: () => !state.isAllDay, run: addReviewType },
];

/** The reviews of the current job, or those of today, as tiles. */
export const reviewHeaderForm = {
  state,
  commands,
  isAllDay,
  clickMenu,

  async show({ params, visit }: PageEvent): Promise<void> {
    state.isAllDay = isAllDay(params);
    visit.on('syncEnded', () => void attempt('Review', () => load(params)));
    await load(params);
  },

  hide(): void {
    state.tiles = undefined;
  },
};
