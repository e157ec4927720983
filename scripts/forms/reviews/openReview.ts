import { chooseDiaryEntry } from '#core/navigation/chooseDiaryEntry';
import { Review, type ReviewOptions } from '#core/review/review';
import { sync } from '#core/sync/sync';
import { isOffline } from '#core/view/dialogs/networkCheck';
import type { PageQuery } from '#core/view/pages/page';
import { formatItemDate } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { type QuestionsRequest, rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { getBuffer, getBufferList } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { UserFacingError } from '#session/userFacingError';
import { dayKey, isDayKey, latestCopyNumber } from '#values/time/dayKey';

/** Is thrown if a review (a questionnaire) has no questions to show. The message tells the user why. */
export class NoQuestionsError extends UserFacingError {}

/**
 * Returns the type of the review that the page shows. If the address of the page doesn't contain it, another page has
 * stored it in the shared values (`bb`).
 */
export const reviewTypeOf = ({ submenu }: PageQuery): string => submenu || bb.get('submenu') || bb.get('reviewType');

/**
 * Whether a review of this type can be filled in several times a day, for example once for each truck. The office sets
 * this in the column `cprogram` of the type.
 */
export const canBeRepeated = (type: string): boolean => /^y/i.test(getBuffer('Rating Type', type).record.cprogram);

/**
 * Whether the page is about a review of a job, or of an item in a job. In the address of the page, `rp` is the number
 * of the job, and `riid` the server's key of the item.
 */
const isAboutJob = ({ isJob, riid, rp }: PageQuery): boolean => isJob === 'true' || !!riid || !!rp;

/**
 * Whether the page can only be opened while a job is selected. This isn't needed if the address of the page contains
 * the number of the job (`rp`).
 */
export const needsJob = (params: PageQuery): boolean => isAboutJob(params) && !params.rp && params.isVehicle !== 'true';

/**
 * Returns how often a review was repeated today, for example for further trucks. This is 0 if it was filled in once.
 * The answers have the day and this number in `rpidnumber`, which otherwise holds the number of a job.
 */
async function readLatestRepetition(type: string): Promise<number> {
  return latestCopyNumber(
    await rating.get(
      { type, rpidnumber: dates.workDay(), sw: true }, // "sw": the column starts with this day
      { fields: ['rpidnumber'] },
    ),
  );
}

/**
 * Returns the key under which the answers of a review are stored: the number of the job, or the day and the number of
 * the repetition, for example "2024-05-01-2". The key is empty if the review belongs to a diary entry without a job.
 */
async function readReviewKey(params: PageQuery, type: string): Promise<string> {
  const isForVehicle = params.isVehicle === 'true';
  if (isAboutJob(params) && !isForVehicle) return params.rp || current.removal.rnumber;
  const isForDiaryEntry = params.diary === 'true' && !isForVehicle;
  return isForDiaryEntry ? '' : dayKey(dates.workDay(), await readLatestRepetition(type));
}

/** Returns the row of the reference data under which the office has entered the user as a member of the crew. */
const getCrewMember = () => getBuffer('Labour', current.user.inid).record;

/**
 * Returns the values that decide which questions of a new review are asked, and the values that are stored with each
 * question: the date, the user and the branch.
 */
function createQuestionsRequest({ type, jobOrDay, ddid: entryId, isVehicle }: ReviewOptions): QuestionsRequest {
  const { user, diary: entry, removal: job } = current;
  const { cbranch: ownBranch, cshowbrch: otherBranches } = getCrewMember();
  // `jobOrDay` is the number of a job, a day such as "2026-12-27", or empty for a diary entry without a job.
  const isForDay = isDayKey(jobOrDay);
  const isForJob = !!jobOrDay && !isForDay;
  const isForVehicle = isVehicle || /vehicle/i.test(type);
  const branches = [ownBranch, otherBranches].filter(Boolean).join();
  return {
    type: isForJob ? job.rtype : type,
    ...(entryId && { date: entry.dddate, dateiso: entry.dddateiso, user: user.ccode, branch: entry.ddbranch }),
    ...(isForDay && { date: formatItemDate(dates.workDay()), dateiso: dates.workDay(), user: user.ccode }),
    // Without a job number, the new questions get an ID that they share.
    ...(!isForJob && { branch: branches, guid: crypto.randomUUID() }),
    ...(isForVehicle && { payid: user.payid }),
  };
}

/**
 * Throws an error if the user can't fill in a review that doesn't belong to a job: because the review is no longer in
 * their menu, or because the office hasn't entered them as crew, so that their branches are unknown.
 */
async function checkDailyReview({ type, jobOrDay }: ReviewOptions): Promise<void> {
  const isForJob = jobOrDay && !isDayKey(jobOrDay);
  if (isForJob) return;
  // The office's reference data contains the entries of all menus.
  const isInMenu = getBufferList('Menu').some(({ cdefault: reviewType }) => reviewType === type);
  if (!isInMenu) {
    remcost.err('Daily Task Menu Item');
    throw new NoQuestionsError('These questions are not among your tasks of today. Please tell the office.');
  }
  if (!getCrewMember().ccode)
    throw new NoQuestionsError('The office has not entered you as crew. Please tell the office.');
}

const NO_ENTRY = 'These questions belong to a diary entry. Please choose the entry first.';

/** Downloads the questions of all reviews. Returns whether this was successful. */
const fetchQuestions = async (): Promise<boolean> => !isOffline() && (await sync.syncCode('Rating')).outcome === 'done';

/**
 * Opens a review. If the questions aren't on this device, they are downloaded from the server. If there are still no
 * questions after that, the office hasn't written any, and the review counts as answered.
 */
async function openWithQuestions(options: ReviewOptions): Promise<Review> {
  // The check runs before the questions of a new review are created, and can prevent that by throwing an error.
  const readReview = () =>
    Review.open({ ...options, request: createQuestionsRequest(options) }, () => checkDailyReview(options));
  const review = await readReview();
  if (review.isOnDevice) return review;
  if (!(await fetchQuestions()))
    throw new NoQuestionsError('These questions have not arrived yet. Please choose Refresh Codes.');
  const refreshedReview = await readReview();
  // The questions are up to date now, even if there are none.
  refreshedReview.isOnDevice = true;
  return refreshedReview;
}

/**
 * Opens the review for the page with these URL parameters. The review can be about a job, a diary entry, an item, a
 * vehicle or the day. If it needs a diary entry and none is selected, the user chooses one first.
 */
export async function openReview(params: PageQuery): Promise<Review> {
  const type = reviewTypeOf(params);
  if (!type) throw new NoQuestionsError('The office has not said which questions belong here. Please tell the office.');
  const jobOrDay = await readReviewKey(params, type);
  const isForEntry = params.diary === 'true';
  const mustChooseEntry = isForEntry && jobOrDay && !params.ddid;
  if (mustChooseEntry && !(await chooseDiaryEntry(jobOrDay))) throw new NoQuestionsError(NO_ENTRY);
  const entryId = isForEntry ? params.ddid || current.diary.ddid : '';
  if (!jobOrDay && !entryId) throw new NoQuestionsError(NO_ENTRY);
  return openWithQuestions({
    type,
    jobOrDay,
    ddid: entryId,
    riid: params.riid, // the server's key of the item
    isVehicle: params.isVehicle === 'true',
  });
}

/** Opens today's review once more, without any answers, for example for the next truck. */
export async function openNextRepetition({ options: { type, isVehicle } }: Review): Promise<Review> {
  const day = dates.workDay();
  const repetition = (await readLatestRepetition(type)) + 1;
  return openWithQuestions({ type, isVehicle, jobOrDay: dayKey(day, repetition) });
}
