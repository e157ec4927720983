import { media } from '#core/media/media';
import type { SignatureRequest } from '#core/media/signature';
import { message } from '#core/view/layers/message';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import type { Question } from '../question';
import type { Review, ReviewAnswer } from '../review';
import { holdsButton } from '../unanswered';
import type { Asked } from './host';

/** In a vehicle check everything is about the vehicle, so it comes first. Tells the user when he has to wait. */
export function lacksVehicle({ host, id, row }: Asked, forPhoto = false): boolean {
  const vehicle = host.review.vehicleQuestion(forPhoto);
  if (!vehicle || vehicle.row.peek().raanswer || (vehicle.id === id && !forPhoto)) return false;
  void message.alert('Please select vehicle first');
  // A switch has moved by itself: drawing it again puts it back.
  row.value = { ...row.peek() };
  return true;
}

/** Stores what the user is still working on: the question stays where it is. */
export async function keep(asked: Asked, answer: ReviewAnswer): Promise<boolean> {
  if (lacksVehicle(asked)) return false;
  await asked.host.review.save(asked, answer);
  asked.host.changed?.();
  return true;
}

/** Stores what he may never come to the end of, because the app is killed. */
export const typing = (asked: Asked, answer: ReviewAnswer): Promise<unknown> =>
  asked.host.review.keepTyped(asked, answer);

/** Stores an answer that the user is through with. */
export async function give(asked: Asked, answer: ReviewAnswer, goNext = true): Promise<void> {
  if (!(await keep(asked, answer))) return;
  await asked.host.finalSave?.(asked, goNext && rating.testConditional(asked.row.peek()));
}

export const photosOf = (review: Review, { id }: Question) => ({
  rp: review.fileKey,
  table: 'Rating',
  ref: String(id),
});

export async function loadCamera(asked: Asked): Promise<void> {
  if (lacksVehicle(asked, true)) return;
  const { review } = asked.host;
  const { racode, radesc, ratype } = asked.row.peek();
  const taken = async () => {
    await review.photographed();
    await asked.host.changed?.();
  };
  await media.takePhotoUpdate(taken, {
    ...photosOf(review, asked),
    item: racode,
    desc: radesc,
    details: ratype,
    payid: current.user.payid,
    riid: review.of.riid,
    ddid: review.of.ddid ?? '',
    inid: review.vehicleCode(true),
  });
}

export const signatureOf = (review: Review, { id, row }: Question): SignatureRequest => ({
  ref: id,
  desc: `${review.of.type}-${row.peek().racode}`,
  // A day's review is finished under its own day, even after midnight.
  isJob: true,
  rp: review.fileKey,
  ddid: review.of.ddid ?? '',
  inid: review.vehicleCode(),
  riid: review.of.riid,
});

async function handIn(asked: Asked): Promise<void> {
  const answer = await message.confirm('Would you like to go to the Sync Screen?', { title: 'Sync?' });
  if (await keep(asked, { raanswer: asked.code.csendanswers, ratime: dates.format(undefined, 'H:m:s') }))
    await asked.host.handIn?.(answer === 1);
}

async function submitFeedback({ host }: Asked): Promise<void> {
  const text = 'Would you like to Submit the Feedback? (This would clear the submissions)';
  if (await message.agrees(text, { title: 'Proceed?' })) await host.submitFeedback?.();
}

const actions = new Map([
  ['sync', handIn],
  ['clear', submitFeedback],
]);

/** A button among the questions acts once they are all answered. */
export async function buttonSelect(asked: Asked): Promise<void> {
  const { review } = asked.host;
  await review.settled();
  if (review.rows.some(holdsButton)) await message.alert('Please answer all questions before proceeding');
  else await actions.get(asked.code.csendanswers.toLowerCase())?.(asked);
}
