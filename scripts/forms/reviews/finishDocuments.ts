import { Review } from '#core/review/review';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { blankDiary, blankRemoval } from '#session/current';
import { ReviewReport } from './reviewReport';
import { unfinishedReviewPdfs } from './unfinishedDocuments';

/** Makes the PDFs of reviews that were missing when the app ended. */
export async function finishReviewPdfs(): Promise<void> {
  for (const { title, options, forget } of unfinishedReviewPdfs.all()) {
    // This runs if the review has no answers on this device any more, for example because its job was removed. Without
    // the error, `Review.open` would create new questions.
    const refuseNewQuestions = async () => {
      forget();
      throw new Error(`The answers of ${options.type} are no longer on this device`);
    };
    const review = await Review.open(options, refuseNewQuestions).catch(removal.err);
    if (!review) continue;
    const entryId = options.ddid || options.diaryEntryId;
    const [[job = blankRemoval()], [entry = blankDiary()]] = await Promise.all([
      review.isJob ? removal.getByRp(options.jobOrDay) : [],
      entryId ? diary.getByMid(entryId) : [],
    ]);
    await new ReviewReport(review, title).storePdfFor(job, entry);
  }
}
