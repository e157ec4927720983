import { Review } from '#core/review/review';
import { removal } from '#records/jobs/removal';
import { ReviewReport, readJobAndEntry } from './reviewReport';
import { unfinishedReviewPdfs } from './unfinishedDocuments';

export async function finishReviewPdfs(): Promise<void> {
  for (const { title, options, forget } of unfinishedReviewPdfs.all()) {
    // Is called if the answers are no longer on this device, for example because the job was removed. Without this
    // error, `Review.open` would create the questions again.
    const refuseNewQuestions = async () => {
      forget();
      throw new Error(`The answers of ${options.type} are no longer on this device`);
    };
    const review = await Review.open(options, refuseNewQuestions).catch(removal.err);
    if (!review) continue;
    await new ReviewReport(review, title).storePdfFor(...(await readJobAndEntry(review)));
  }
}
