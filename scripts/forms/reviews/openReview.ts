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

/** The questions can't be made; the message says why, in words for the user. */
export class NoQuestionsError extends UserFacingError {}

export const reviewTypeOf = ({ submenu }: PageQuery): string => submenu || bb.get('submenu') || bb.get('reviewType');

export const canHaveCopies = (type: string): boolean => /^y/i.test(getBuffer('Rating Type', type).record.cprogram);

const isOfJob = ({ isJob, riid, rp }: PageQuery): boolean => isJob === 'true' || !!riid || !!rp;

export const needsJob = (params: PageQuery): boolean => isOfJob(params) && !params.rp && params.isVehicle !== 'true';

async function todaysCopy(type: string): Promise<number> {
  return latestCopyNumber(
    await rating.get({ type, rpidnumber: dates.workDay(), sw: true }, { fields: ['rpidnumber'] }),
  );
}

async function keyOf(params: PageQuery, type: string): Promise<string> {
  const isVehicle = params.isVehicle === 'true';
  if (isOfJob(params) && !isVehicle) return params.rp || current.removal.rnumber;
  return params.diary === 'true' && !isVehicle ? '' : dayKey(dates.workDay(), await todaysCopy(type));
}

const labourCode = () => getBuffer('Labour', current.user.inid).record;

function requestOf({ type, key, ddid, isVehicle }: ReviewOptions): RatingRequest {
  const { user, diary, removal } = current;
  const { cbranch, cshowbrch } = labourCode();
  const isDay = isDayKey(key);
  return {
    type: key && !isDay ? removal.rtype : type,
    ...(ddid && { date: diary.dddate, dateiso: diary.dddateiso, user: user.ccode, branch: diary.ddbranch }),
    ...(isDay && { date: formatItemDate(dates.workDay()), dateiso: dates.workDay(), user: user.ccode }),
    ...((isDay || !key) && { branch: [cbranch, cshowbrch].filter(Boolean).join(), guid: crypto.randomUUID() }),
    ...((isVehicle || /vehicle/i.test(type)) && { payid: user.payid }),
  };
}

/** A review that is not a job's is made for a task in the user's menus as they now are, and for his branches. */
async function checkDay({ type, key }: ReviewOptions): Promise<void> {
  if (key && !isDayKey(key)) return;
  if (!getBufferList('Menu').some(({ cdefault }) => cdefault === type)) {
    remcost.err('Daily Task Menu Item');
    throw new NoQuestionsError('These questions are not among your tasks of today. Please tell the office.');
  }
  if (!labourCode().ccode)
    throw new NoQuestionsError('The office has not entered you as crew. Please tell the office.');
}

const NO_VISIT = 'These questions belong to a diary entry. Please choose the entry first.';

const hasOfficeTold = async (): Promise<boolean> => !isOffline() && (await sync.syncCode('Rating')).outcome === 'done';

/** The menu may name a list before its questions come, and one for which nobody has written any: only the office can say. */
async function open(options: ReviewOptions): Promise<Review> {
  const read = () => Review.open({ ...options, request: requestOf(options) }, () => checkDay(options));
  const review = await read();
  if (review.isOnDevice) return review;
  if (!(await hasOfficeTold()))
    throw new NoQuestionsError('These questions have not arrived yet. Please choose Refresh Codes.');
  const told = await read();
  told.isOnDevice = true;
  return told;
}

/** The review that a page address means: of a job, a diary entry, an item, a vehicle or the day. */
export async function openReview(params: PageQuery): Promise<Review> {
  const type = reviewTypeOf(params);
  if (!type) throw new NoQuestionsError('The office has not said which questions belong here. Please tell the office.');
  const key = await keyOf(params, type);
  if (params.diary === 'true' && key && !params.ddid && !(await chooseDiaryEntry(key)))
    throw new NoQuestionsError(NO_VISIT);
  const ddid = params.diary === 'true' ? params.ddid || current.diary.ddid : '';
  if (!key && !ddid) throw new NoQuestionsError(NO_VISIT);
  return open({ type, key, ddid, riid: params.riid, isVehicle: params.isVehicle === 'true' });
}

/** One more of today's reviews of this type, with nothing answered. */
export async function openNextCopy({ options: { type, isVehicle } }: Review): Promise<Review> {
  return open({ type, isVehicle, key: dayKey(dates.workDay(), (await todaysCopy(type)) + 1) });
}
