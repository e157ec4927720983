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

/**
 * Whether the user first has to select the vehicle, because the other answers of a vehicle check belong to it. Tells
 * them so.
 */
export function warnIfVehicleMissing({ host, id, row }: DisplayedQuestion, forPhoto = false): boolean {
  const vehicle = host.review.vehicleQuestion(forPhoto);
  if (!vehicle || vehicle.row.peek().raanswer || (vehicle.id === id && !forPhoto)) return false;
  void message.alert('Please select vehicle first');
  // The browser has already moved a switch that was tapped. Drawing the question again moves it back.
  row.value = { ...row.peek() };
  return true;
}

/**
 * Stores an answer that the user may still change. They stay at the question. Returns false if the vehicle is missing.
 */
export async function saveAnswer(question: DisplayedQuestion, answer: ReviewAnswer): Promise<boolean> {
  if (warnIfVehicleMissing(question)) return false;
  await question.host.review.save(question, answer);
  question.host.onChange?.();
  return true;
}

/** Stores what the user is still typing, because the app may end before they have finished. */
export const saveTypedAnswer = (question: DisplayedQuestion, answer: ReviewAnswer): Promise<unknown> =>
  question.host.review.savePartialAnswer(question, answer);

/** Stores a finished answer. The user then goes on to the next question, unless the answer still needs a comment. */
export async function submitAnswer(question: DisplayedQuestion, answer: ReviewAnswer, goNext = true): Promise<void> {
  if (!(await saveAnswer(question, answer))) return;
  await question.host.onAnswered?.(question, goNext && rating.testConditional(question.row.peek()));
}

/** Returns the keys under which the photos of a question are stored. */
export const photoOwnerOf = (review: Review, { id }: Question) => ({
  rp: review.fileKey,
  table: 'Rating',
  ref: String(id),
});

/** Lets the user take photos for a question. */
export async function loadCamera(question: DisplayedQuestion): Promise<void> {
  if (warnIfVehicleMissing(question, true)) return;
  const { review } = question.host;
  const { racode, radesc, ratype } = question.row.peek();
  const onStored = async () => {
    await review.handlePhotoTaken();
    await question.host.onChange?.();
  };
  await media.takePhotoUpdate(onStored, {
    ...photoOwnerOf(review, question),
    item: racode,
    desc: radesc,
    details: ratype,
    payid: current.user.payid,
    riid: review.options.riid,
    ddid: review.options.ddid ?? '',
    inid: review.vehicleCode(true),
  });
}

/** Returns what identifies the signature that answers a question. */
export const signatureRequestOf = (review: Review, { id, row }: Question): SignatureRequest => ({
  ref: id,
  desc: `${review.options.type}-${row.peek().racode}`,
  // The review of a day is signed for its own date, even after midnight. So `rp` has to be used for it, too.
  isJob: true,
  rp: review.fileKey,
  ddid: review.options.ddid ?? '',
  inid: review.vehicleCode(),
  riid: review.options.riid,
});

/** Submits the review. The user can go to the sync page, to send it at once. */
async function submitReview(question: DisplayedQuestion): Promise<void> {
  const chosenButton = await message.confirm('Would you like to go to the Sync Screen?', { title: 'Sync?' });
  const answer = { raanswer: question.code.csendanswers, ratime: dates.format(undefined, 'H:m:s') };
  if (await saveAnswer(question, answer)) await question.host.onSubmit?.(chosenButton === 1);
}

async function submitFeedback({ host }: DisplayedQuestion): Promise<void> {
  const text = 'Would you like to Submit the Feedback? (This would clear the submissions)';
  if (await message.askYesNo(text, { title: 'Proceed?' })) await host.onSubmitFeedback?.();
}

/** What the buttons of the office do, by the word that it has entered for them (`csendanswers`). */
const buttonActions = new Map([
  ['sync', submitReview],
  ['clear', submitFeedback],
]);

/** Is called for a button among the questions. It only works if all questions are answered. */
export async function buttonSelect(question: DisplayedQuestion): Promise<void> {
  const { review } = question.host;
  await review.waitUntilStored();
  if (review.rows.some(shouldBlockButton)) await message.alert('Please answer all questions before proceeding');
  else await buttonActions.get(question.code.csendanswers.toLowerCase())?.(question);
}
