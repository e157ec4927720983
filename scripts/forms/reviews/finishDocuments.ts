import { Review } from '#core/review/review';
import { isOpen } from '#core/review/unanswered';
import { removal } from '#records/jobs/removal';
import { ReviewReport, readJobAndEntry } from './reviewReport';
import { unfinishedReviewPdfs } from './unfinishedDocuments';

export async function finishReviewPdfs(): Promise<void> {
  for (const { title, options, editedAt, isBeingEdited, forget } of unfinishedReviewPdfs.all()) {
    // Is called if the answers are no longer on this device, for example because the job was removed. Without this
    // error, `Review.open` would create the questions again.
    const refuseNewQuestions = async () => {
      forget();
      throw new Error(`The answers of ${options.type} are no longer on this device`);
    };
    const review = await Review.open(options, refuseNewQuestions).catch(removal.err);
    if (!review) continue;
    const isFull = review.isComplete && !review.questions.value.some(isOpen);
    if (isBeingEdited && !isFull && !review.isSigned) forget();
    else await new ReviewReport(review, title, editedAt).storePdfFor(...(await readJobAndEntry(review)));
  }
}
