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
 * In the review of a vehicle, the user has to select the vehicle before they answer other questions or take photos. If
 * this returns true, don't store the answer.
 */
export function warnIfVehicleMissing({ host, id, row }: DisplayedQuestion, forPhoto = false): boolean {
  const vehicleQuestion = host.review.vehicleQuestion(forPhoto);
  const { raanswer: selectedVehicle } = vehicleQuestion?.row.peek() ?? {};
  if (!vehicleQuestion || selectedVehicle) return false;
  const isSelectingVehicle = vehicleQuestion.id === id && !forPhoto;
  if (isSelectingVehicle) return false;
  void message.alert('Please select vehicle first');
  // If the user has tapped a switch, the browser has already moved it. Drawing the question again moves it back.
  row.value = { ...row.peek() };
  return true;
}

/** For an answer that the user may still change. Returns false if they first have to select a vehicle. */
export async function saveAnswer(question: DisplayedQuestion, answer: ReviewAnswer): Promise<boolean> {
  if (warnIfVehicleMissing(question)) return false;
  await question.host.review.save(question, answer);
  question.host.onChange?.();
  return true;
}

/** For a text that the user is still typing. */
export function saveTypedAnswer({ host, ...question }: DisplayedQuestion, answer: ReviewAnswer): Promise<void> {
  host.onTyping?.();
  return host.review.savePartialAnswer(question, answer);
}

/** For a finished answer. The next question follows, unless the answer still needs a comment. */
export async function submitAnswer(question: DisplayedQuestion, answer: ReviewAnswer, goNext = true): Promise<void> {
  if (!(await saveAnswer(question, answer))) return;
  await question.host.onAnswered?.(question, goNext && rating.testConditional(question.row.peek()));
}

export const photoOwnerOf = (review: Review, { id }: Question) => ({
  rp: review.fileKey,
  table: 'Rating',
  ref: String(id),
});

export async function loadCamera(question: DisplayedQuestion): Promise<void> {
  const forPhoto = true;
  if (warnIfVehicleMissing(question, forPhoto)) return;
  const { review } = question.host;
  const { racode: questionCode, radesc: questionText, ratype: reviewType } = question.row.peek();
  const onStored = async () => {
    await review.handlePhotoTaken();
    await question.host.onChange?.();
  };
  await media.takePhotoUpdate(onStored, {
    ...photoOwnerOf(review, question),
    item: questionCode,
    desc: questionText,
    details: reviewType,
    payid: current.user.payid,
    riid: review.options.riid,
    ddid: review.options.ddid ?? '',
    inid: review.vehicleCode(forPhoto),
  });
}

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

async function submitReview(question: DisplayedQuestion): Promise<void> {
  const chosenButton = await message.confirm('Would you like to go to the Sync Screen?', { title: 'Sync?' });
  const goToSyncPage = chosenButton === 1;
  const answer = { raanswer: question.code.csendanswers, ratime: dates.format(undefined, 'H:m:s') };
  if (await saveAnswer(question, answer)) await question.host.onSubmit?.(goToSyncPage);
}

async function submitFeedback({ host }: DisplayedQuestion): Promise<void> {
  const text = 'Would you like to Submit the Feedback? (This would clear the submissions)';
  if (await message.askYesNo(text, { title: 'Proceed?' })) await host.onSubmitFeedback?.();
}

const buttonActions = new Map([
  ['sync', submitReview],
  ['clear', submitFeedback],
]);

export async function buttonSelect(question: DisplayedQuestion): Promise<void> {
  const { review } = question.host;
  await review.waitUntilStored();
  if (review.rows.some(shouldBlockButton)) await message.alert('Please answer all questions before proceeding');
  else await buttonActions.get(question.code.csendanswers.toLowerCase())?.(question);
}
