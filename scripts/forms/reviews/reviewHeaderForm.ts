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
import type { ReferenceRow } from '#session/rows';
import { joinWithDashes } from '#values/text/strings';
import { type ReviewTile, reviewTiles } from './tiles';

/** The title is for example "Handover (Delivery - 7 Mar)". */
export type TitledTile = ReviewTile & { title: string };

const state = createState({ tiles: undefined as TitledTile[] | undefined, listsDailyReviews: false });

const listsDailyReviews = ({ AllDay }: PageQuery): boolean => AllDay === 'true';

async function addTitle(tile: ReviewTile): Promise<TitledTile> {
  const { type, repetition, riid: itemId, ddid: entryId } = tile;
  const [item] = itemId ? await remcost.get([{ name: 'riid', op: 'key', val: itemId }], { fields: ['rcdesc'] }) : [];
  const [entry] = entryId ? await diary.get([{ name: 'ddid', op: 'key', val: entryId }]) : [];
  const itemName = item && translate(item.rcdesc);
  const entryNameAndDay = entry && joinWithDashes(translate(entry.dddesc), dates.toShort(entry.dddateiso));
  const details = [itemName, entryNameAndDay].flatMap((detail) => (detail ? `(${detail})` : []));
  const typeName = translate(type.cdesc || type.ccode);
  const typeAndRepetition = repetition ? `${typeName}-${repetition}` : typeName;
  return { ...tile, title: [typeAndRepetition, ...details].join(' ') };
}

async function readTiles(params: PageQuery): Promise<TitledTile[]> {
  const day = listsDailyReviews(params) ? dates.workDay() : undefined;
  const readRowsOfDay = () => rating.get({ rpidnumber: day, sw: true, type: params.type });
  const readRowsOfJob = () => rating.get([{ name: 'rpidnumber', op: 'key', val: current.removal.rnumber }]);
  const [rows, types] = await Promise.all([day ? readRowsOfDay() : readRowsOfJob(), code.getByType('Rating Type')]);
  return Promise.all(reviewTiles(rows, types, day).map(addTitle));
}

async function load(params: PageQuery = {}): Promise<void> {
  state.tiles = await currentVisit().throwIfEnded(readTiles(params));
}

function suitsJob(reviewType: ReferenceRow): boolean {
  const { cex: usage, cextypes: excludedTypes, cbranches: branches, cdomtypes: jobTypes, ccode: typeCode } = reviewType;
  const { rtype: jobType, rbrch: jobBranch } = current.removal;
  const isOnlyForDay = usage === 'Day';
  const isExcluded = excludedTypes && hasListItem(excludedTypes, jobType);
  const suitsBranch = !branches || hasListItem(branches, jobBranch);
  const suitsJobType = !jobTypes || hasListItem(jobTypes, jobType);
  const hasQuestions = () => getBufferList('Rating').some(({ cdefault: type }) => type === typeCode);
  return !isOnlyForDay && !isExcluded && suitsBranch && suitsJobType && hasQuestions();
}

async function addReviewType(): Promise<void> {
  const reviewTypes = getBufferList('Rating Type').filter(suitsJob);
  const picked = await globalLookup.pick({
    rows: reviewTypes,
    title: 'Review',
    line: 'cdesc',
    subline: 'ccode',
    result: 'ccode',
  });
  if (!picked) return;
  const { ccode: pickedType } = picked.row;
  const isInJobAlready = state.tiles?.some(({ type, ddid: entryId }) => !entryId && type.ccode === pickedType);
  if (isInJobAlready) return;
  const { removal: job, diary: entry } = current;
  const request = { branch: entry.ddbranch || job.rbrch, type: job.rtype, action: entry.ddtype };
  // Opening a review for the first time adds its questions to the job.
  const review = await currentVisit().throwIfEnded(Review.open({ type: pickedType, jobOrDay: job.rnumber, request }));
  if (!review.rows.length) message.popup('None of its questions is meant for this job.');
  await load();
}

const clickMenu = ({ type, key, riid, title, ddid }: TitledTile): Promise<boolean> =>
  showReview({ type: type.ccode, title, key, riid, ddid });

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, visible: () => !state.listsDailyReviews, run: addReviewType },
];

export const reviewHeaderForm = {
  state,
  commands,
  listsDailyReviews: listsDailyReviews,
  clickMenu,

  async show({ params, visit }: PageEvent): Promise<void> {
    state.listsDailyReviews = listsDailyReviews(params);
    await visit.loadNowAndAfterSync(() => load(params));
  },

  hide(): void {
    state.tiles = undefined;
  },
};
