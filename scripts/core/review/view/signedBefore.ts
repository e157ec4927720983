import { signature } from '#core/media/signature';
import { message } from '#core/view/layers/message';
import type { FileLabel } from '#records/files/file';
import { dates } from '#session/formats/dates';
import type { Question } from '../question';
import type { Review } from '../review';
import { signatureOf } from './answering';

/** The signature of an earlier day or visit that still answers the question: nobody has signed for today. */
export function signedBefore(review: Review, question: Question): FileLabel | undefined {
  if (question.kind !== 'signature' || !question.row.value.raanswer) return undefined;
  const given = signature.given(signatureOf(review, question));
  const isOfOther = !!given?.fidetails && !!review.visit && given.fidetails !== review.visit;
  return given && (isOfOther || given.fidateiso !== dates.toIso()) ? given : undefined;
}

/** The user has said that they may stand. */
const accepted = new Set<string>();
const inThisVisit = ({ tableID }: FileLabel, { visit }: Review): string => [tableID, dates.toIso(), visit].join();

const outdated = (review: Review): [Question, FileLabel][] =>
  review.questions.value.flatMap((question) => {
    const earlier = signedBefore(review, question);
    return earlier && !accepted.has(inThisVisit(earlier, review)) ? [[question, earlier]] : [];
  });

/** It was signed for something else, and the user has not said yet that this will do. */
export const awaitsSignature = (review: Review): boolean => review.isUnsigned || outdated(review).length > 0;

const whenSigned = ({ fidateiso }: FileLabel) => ({ params: dates.display(fidateiso) });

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
    for (const [, given] of earlier) accepted.add(inThisVisit(given, review));
  }
  if (review.questions.peek().every(({ kind, row }) => kind !== 'signature' || row.peek().raanswer)) return true;
  return message.agrees('The signature is missing.', {
    title: 'Not signed',
    buttons: ['Finish without it', 'Cancel'],
    danger: true,
  });
}
