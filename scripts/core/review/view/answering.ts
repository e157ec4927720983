import { media } from '#core/media/media';
import type { SignatureRequest } from '#core/media/signature';
import { message } from '#core/view/dialogs/message';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { Question } from '../question';
import type { Review, ReviewAnswer } from '../review';
import { shouldBlockButton } from '../unanswered';
import type { DisplayedQuestion } from './host';

/** In a vehicle check everything is about the vehicle, so it comes first. Tells the user when he has to wait. */
export function warnIfVehicleMissing({ host, id, row }: DisplayedQuestion, forPhoto = false): boolean {
  const vehicle = host.review.vehicleQuestion(forPhoto);
  if (!vehicle || vehicle.row.peek().raanswer || (vehicle.id === id && !forPhoto)) return false;
  void message.alert('Please select vehicle first');
  // A switch has moved by itself: drawing it again puts it back.
  row.value = { ...row.peek() };
  return true;
}

/** Stores what the user is still working on: the question stays where it is. */
export async function saveAnswer(asked: DisplayedQuestion, answer: ReviewAnswer): Promise<boolean> {
  if (warnIfVehicleMissing(asked)) return false;
  await asked.host.review.save(asked, answer);
  asked.host.onChange?.();
  return true;
}

/** Stores what he may never come to the end of, because the app is killed. */
export const saveTypedAnswer = (asked: DisplayedQuestion, answer: ReviewAnswer): Promise<unknown> =>
  asked.host.review.savePartialAnswer(asked, answer);

/** Stores an answer that the user is through with. */
export async function submitAnswer(asked: DisplayedQuestion, answer: ReviewAnswer, goNext = true): Promise<void> {
  if (!(await saveAnswer(asked, answer))) return;
  await asked.host.onAnswered?.(asked, goNext && rating.testConditional(asked.row.peek()));
}

export const photoOwnerOf = (review: Review, { id }: Question) => ({
  rp: review.fileKey,
  table: 'Rating',
  ref: String(id),
});

export async function loadCamera(asked: DisplayedQuestion): Promise<void> {
  if (warnIfVehicleMissing(asked, true)) return;
  const { review } = asked.host;
  const { racode, radesc, ratype } = asked.row.peek();
  const taken = async () => {
    await review.handlePhotoTaken();
    await asked.host.onChange?.();
  };
  await media.takePhotoUpdate(taken, {
    ...photoOwnerOf(review, asked),
    item: racode,
    desc: radesc,
    details: ratype,
    payid: current.user.payid,
    riid: review.options.riid,
    ddid: review.options.ddid ?? '',
    inid: review.vehicleCode(true),
  });
}

export const signatureRequestOf = (review: Review, { id, row }: Question): SignatureRequest => ({
  ref: id,
  desc: `${review.options.type}-${row.peek().racode}`,
  // A day's review is finished under its own day, even after midnight.
  isJob: true,
  rp: review.fileKey,
  ddid: review.options.ddid ?? '',
  inid: review.vehicleCode(),
  riid: review.options.riid,
});

async function handIn(asked: DisplayedQuestion): Promise<void> {
  const answer = await message.confirm('Would you like to go to the Sync Screen?', { title: 'Sync?' });
  if (await saveAnswer(asked, { raanswer: asked.code.csendanswers, ratime: dates.format(undefined, 'H:m:s') }))
    await asked.host.onSubmit?.(answer === 1);
}

async function submitFeedback({ host }: DisplayedQuestion): Promise<void> {
  const text = 'Would you like to Submit the Feedback? (This would clear the submissions)';
  if (await message.askYesNo(text, { title: 'Proceed?' })) await host.onSubmitFeedback?.();
}

const actions = new Map([
  ['sync', handIn],
  ['clear', submitFeedback],
]);

/** A button among the questions acts once they are all answered. */
export async function buttonSelect(asked: DisplayedQuestion): Promise<void> {
  const { review } = asked.host;
  await review.waitUntilStored();
  if (review.rows.some(shouldBlockButton)) await message.alert('Please answer all questions before proceeding');
  else await actions.get(asked.code.csendanswers.toLowerCase())?.(asked);
}
