import { Review } from '#core/review/review';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { blankDiary, blankRemoval } from '#session/current';
import { ReviewReport } from './reviewReport';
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
    // A review of the whole job has no `ddid`. Its PDF shows the diary entry at which the review was answered.
    const entryId = options.ddid || options.diaryEntryId;
    const [[job = blankRemoval()], [entry = blankDiary()]] = await Promise.all([
      review.isJob ? removal.getByRp(options.jobOrDay) : [],
      entryId ? diary.getByMid(entryId) : [],
    ]);
    await new ReviewReport(review, title).storePdfFor(job, entry);
  }
}
