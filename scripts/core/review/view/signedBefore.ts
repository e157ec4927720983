import { signature } from '#core/media/signature';
import { message } from '#core/view/layers/message';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import type { Question } from '../question';
import type { Review } from '../review';
import { signatureOf } from './answering';

/** The day of a signature that still answers the question, though it was given on that day or visit: nobody has signed for today. */
export function signedBefore(review: Review, question: Question): string | undefined {
  const { raanswer, radateiso } = question.row.value;
  if (question.kind !== 'signature' || !raanswer) return undefined;
  const given = signature.given(signatureOf(review, question));
  const isOfOther = !!given?.fimark && !!review.visit && given.fimark !== review.visit;
  // The picture may be on a colleague's phone alone.
  const day = given?.fidateiso ?? (review.isJob ? radateiso : '');
  return day && (isOfOther || day < dates.workDay()) ? day : undefined;
}

/** The user has said that they may stand. */
const accepted = new Set<string>();
events.on('sessionReset', () => accepted.clear());
const inThisVisit = ({ id }: Question, day: string, { visit }: Review): string => [id, day, visit].join();

const outdated = (review: Review): [Question, string][] =>
  review.questions.value.flatMap((question) => {
    const day = signedBefore(review, question);
    return day && !accepted.has(inThisVisit(question, day, review)) ? [[question, day]] : [];
  });

/** It was signed for something else, and the user has not said yet that this will do. */
export const awaitsSignature = (review: Review): boolean => review.isUnsigned || outdated(review).length > 0;

const whenSigned = (day: string) => ({ params: dates.display(day) });

/** Asks whether an earlier signature makes room for a new one. It stays among the job's files. */
export async function isSignedAnew(review: Review, question: Question): Promise<boolean> {
  const earlier = signedBefore(review, question);
  if (!earlier) return true;
  const asked = { title: 'Sign again?', buttons: ['Sign again', 'Cancel'], ...whenSigned(earlier) };
  if (!(await message.agrees(SIGNED_EARLIER, asked))) return false;
  await review.unsign([question]);
  return true;
}

const [SIGN, FINISH] = [1, 2];
const SIGNED_EARLIER = 'This was signed earlier, on %1.';

/** What the user is asked before a review counts as finished that nobody has signed for today. */
export async function mayFinish(review: Review): Promise<boolean> {
  const earlier = outdated(review);
  if (earlier[0]) {
    const asked = {
      title: 'Sign again?',
      buttons: ['Sign again', 'Finish Review', 'Cancel'],
      ...whenSigned(earlier[0][1]),
    };
    const answer = await message.confirm(SIGNED_EARLIER, asked);
    if (answer === SIGN) await review.unsign(earlier.map(([question]) => question));
    if (answer !== FINISH) return false;
    for (const [question, day] of earlier) accepted.add(inThisVisit(question, day, review));
  }
  if (review.questions.peek().every(({ kind, row }) => kind !== 'signature' || row.peek().raanswer)) return true;
  return message.agrees('The signature is missing.', {
    title: 'Not signed',
    buttons: ['Finish without it', 'Cancel'],
    danger: true,
  });
}
