import { chooseDiaryEntry } from '#core/navigation/chooseDiaryEntry';
import { Review, type ReviewOptions } from '#core/review/review';
import { sync } from '#core/sync/sync';
import { isOffline } from '#core/view/dialogs/networkCheck';
import type { PageQuery } from '#core/view/pages/page';
import { formatItemDate } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { type RatingRequest, rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { getBuffer, getBufferList } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { UserFacingError } from '#session/userFacingError';
import { dayKey, isDayKey, latestCopyNumber } from '#values/time/dayKey';

/** A review has no questions. The message tells the user why. */
export class NoQuestionsError extends UserFacingError {}

export const reviewTypeOf = ({ submenu }: PageQuery): string => submenu || bb.get('submenu') || bb.get('reviewType');

/** Whether a review of this type can be filled in several times a day, for example once for each truck. */
export const canHaveCopies = (type: string): boolean => /^y/i.test(getBuffer('Rating Type', type).record.cprogram);

const isAboutJob = ({ isJob, riid, rp }: PageQuery): boolean => isJob === 'true' || !!riid || !!rp;

/** Whether the page can only be opened while a job is selected. */
export const needsJob = (params: PageQuery): boolean => isAboutJob(params) && !params.rp && params.isVehicle !== 'true';

/** Returns the number of today's latest copy of a review. The first copy has the number 0. */
async function readLatestCopyNumber(type: string): Promise<number> {
  return latestCopyNumber(
    await rating.get({ type, rpidnumber: dates.workDay(), sw: true }, { fields: ['rpidnumber'] }),
  );
}

/**
 * Returns the key under which the answers of a review are stored: the number of its job, or the day with the number of
 * the copy, for example "2024-05-01-2". The key is empty if the review belongs to a diary entry without a job.
 */
async function readReviewKey(params: PageQuery, type: string): Promise<string> {
  const isVehicle = params.isVehicle === 'true';
  if (isAboutJob(params) && !isVehicle) return params.rp || current.removal.rnumber;
  return params.diary === 'true' && !isVehicle ? '' : dayKey(dates.workDay(), await readLatestCopyNumber(type));
}

/** The code under which the office has entered the user as crew. */
const getCrewCode = () => getBuffer('Labour', current.user.inid).record;

/** Returns what decides which questions are asked, and what is stored with each of them: date, user and branch. */
function createRatingRequest({ type, jobOrDay, ddid, isVehicle }: ReviewOptions): RatingRequest {
  const { user, diary, removal } = current;
  const { cbranch, cshowbrch } = getCrewCode();
  const isDay = isDayKey(jobOrDay);
  return {
    type: jobOrDay && !isDay ? removal.rtype : type,
    ...(ddid && { date: diary.dddate, dateiso: diary.dddateiso, user: user.ccode, branch: diary.ddbranch }),
    ...(isDay && { date: formatItemDate(dates.workDay()), dateiso: dates.workDay(), user: user.ccode }),
    ...((isDay || !jobOrDay) && { branch: [cbranch, cshowbrch].filter(Boolean).join(), guid: crypto.randomUUID() }),
    ...((isVehicle || /vehicle/i.test(type)) && { payid: user.payid }),
  };
}

/**
 * Throws an error if a review that belongs to no job can't be filled in: because it isn't in the user's menu any more,
 * or because the office hasn't entered the user as crew, so that their branches are unknown.
 */
async function checkDailyReview({ type, jobOrDay }: ReviewOptions): Promise<void> {
  if (jobOrDay && !isDayKey(jobOrDay)) return;
  if (!getBufferList('Menu').some(({ cdefault }) => cdefault === type)) {
    remcost.err('Daily Task Menu Item');
    throw new NoQuestionsError('These questions are not among your tasks of today. Please tell the office.');
  }
  if (!getCrewCode().ccode)
    throw new NoQuestionsError('The office has not entered you as crew. Please tell the office.');
}

const NO_ENTRY = 'These questions belong to a diary entry. Please choose the entry first.';

const fetchQuestionCodes = async (): Promise<boolean> =>
  !isOffline() && (await sync.syncCode('Rating')).outcome === 'done';

/**
 * Opens a review. If its questions aren't on this device, they are fetched from the office. If there are still none
 * after that, the office hasn't written any, and the review counts as answered.
 */
async function openWithQuestions(options: ReviewOptions): Promise<Review> {
  const readReview = () =>
    Review.open({ ...options, request: createRatingRequest(options) }, () => checkDailyReview(options));
  const review = await readReview();
  if (review.isOnDevice) return review;
  if (!(await fetchQuestionCodes()))
    throw new NoQuestionsError('These questions have not arrived yet. Please choose Refresh Codes.');
  const refreshedReview = await readReview();
  refreshedReview.isOnDevice = true;
  return refreshedReview;
}

/**
 * Opens the review that the address of a page names. It belongs to a job, a diary entry, an item, a vehicle or the day.
 */
export async function openReview(params: PageQuery): Promise<Review> {
  const type = reviewTypeOf(params);
  if (!type) throw new NoQuestionsError('The office has not said which questions belong here. Please tell the office.');
  const key = await readReviewKey(params, type);
  const isForEntry = params.diary === 'true';
  if (isForEntry && key && !params.ddid && !(await chooseDiaryEntry(key))) throw new NoQuestionsError(NO_ENTRY);
  const ddid = isForEntry ? params.ddid || current.diary.ddid : '';
  if (!key && !ddid) throw new NoQuestionsError(NO_ENTRY);
  return openWithQuestions({ type, jobOrDay: key, ddid, riid: params.riid, isVehicle: params.isVehicle === 'true' });
}

/** Opens another copy of today's review, without any answers. */
export async function openNextCopy({ options: { type, isVehicle } }: Review): Promise<Review> {
  const copyNumber = (await readLatestCopyNumber(type)) + 1;
  return openWithQuestions({ type, isVehicle, jobOrDay: dayKey(dates.workDay(), copyNumber) });
}
