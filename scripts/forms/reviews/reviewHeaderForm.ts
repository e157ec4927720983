import { Review } from '#core/review/review';
import { showReview } from '#core/review/showReview';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { getBufferList, hasListItem } from '#session/codes';
import { createState, current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { joinWithDashes } from '#values/text/strings';
import { type ReviewTile, reviewTiles } from './tiles';

/** A tile of the page, with its title such as "Handover (Delivery - 7 Mar)". */
export type TitledTile = ReviewTile & { title: string };

const state = createState({ tiles: undefined as TitledTile[] | undefined, isAllDay: false });

/** Whether the page lists today's reviews, and not those of the current job. */
const isAllDay = ({ AllDay }: PageQuery): boolean => AllDay === 'true';

/**
 * Adds a title to a tile: the type of the review, the number of its copy, and the item or diary entry that it is about.
 */
async function addTitle(tile: ReviewTile): Promise<TitledTile> {
  const { type, copyNumber, riid, ddid } = tile;
  const [item] = riid ? await remcost.get([{ name: 'riid', op: 'key', val: riid }], { fields: ['rcdesc'] }) : [];
  const [entry] = ddid ? await diary.get([{ name: 'ddid', op: 'key', val: ddid }]) : [];
  const entryText = entry && joinWithDashes(translate(entry.dddesc), dates.toShort(entry.dddateiso));
  const details = [item && translate(item.rcdesc), entryText];
  const typeAndCopy = `${translate(type.cdesc || type.ccode)}${copyNumber ? `-${copyNumber}` : ''}`;
  return { ...tile, title: [typeAndCopy, ...details.flatMap((part) => (part ? `(${part})` : []))].join(' ') };
}

async function readTiles(params: PageQuery): Promise<TitledTile[]> {
  const day = isAllDay(params) ? dates.workDay() : undefined;
  const readRowsOfDay = () => rating.get({ rpidnumber: day, sw: true, type: params.type });
  const readRowsOfJob = () => rating.get([{ name: 'rpidnumber', op: 'key', val: current.removal.rnumber }]);
  const [rows, types] = await Promise.all([day ? readRowsOfDay() : readRowsOfJob(), code.getByType('Rating Type')]);
  return Promise.all(reviewTiles(rows, types, day).map(addTitle));
}

async function load(params: PageQuery = {}): Promise<void> {
  state.tiles = await currentVisit().throwIfEnded(readTiles(params));
}

/**
 * Whether a type of review can be added to the current job. The office can limit it to some branches and types of job,
 * exclude types of job (`cextypes`), or reserve it for the day. A type without any questions can't be added.
 */
function suitsJob({ ccode, cex, cextypes, cbranches, cdomtypes }: CodeRow): boolean {
  const { rtype, rbrch } = current.removal;
  return (
    cex !== 'Day' &&
    !(cextypes && hasListItem(cextypes, rtype)) &&
    (!cbranches || hasListItem(cbranches, rbrch)) &&
    (!cdomtypes || hasListItem(cdomtypes, rtype)) &&
    getBufferList('Rating').some(({ cdefault }) => cdefault === ccode)
  );
}

/** Lets the user choose a type of review, and adds it to the current job unless the job has it already. */
async function addReviewType(): Promise<void> {
  const reviewTypes = getBufferList('Rating Type').filter(suitsJob);
  const picked = await globalLookup.pick({
    rows: reviewTypes,
    title: 'Review',
    line: 'cdesc',
    subline: 'ccode',
    result: 'ccode',
  });
  if (!picked || state.tiles?.some(({ type, ddid }) => !ddid && type.ccode === picked.row.ccode)) return;
  const { removal, diary: entry } = current;
  const request = { branch: entry.ddbranch || removal.rbrch, type: removal.rtype, action: entry.ddtype };
  const review = await currentVisit().throwIfEnded(
    Review.open({ type: picked.row.ccode, jobOrDay: removal.rnumber, request }),
  );
  if (!review.rows.length) message.popup('None of its questions is meant for this job.');
  await load();
}

const clickMenu = ({ type, key, riid, title, ddid }: TitledTile): Promise<boolean> =>
  showReview({ type: type.ccode, title, key, riid, ddid });

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: () => !state.isAllDay, run: addReviewType },
];

/** The page that shows the reviews of the current job, or those of today, as tiles. */
export const reviewHeaderForm = {
  state,
  commands,
  isAllDay,
  clickMenu,

  async show({ params, visit }: PageEvent): Promise<void> {
    state.isAllDay = isAllDay(params);
    await visit.loadAndFollowSync(() => load(params));
  },

  hide(): void {
    state.tiles = undefined;
  },
};
