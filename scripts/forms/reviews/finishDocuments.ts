import { Review } from '#core/review/review';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { blankDiary, blankRemoval } from '#session/current';
import { ReviewReport } from './reviewReport';
import { unfinishedDocuments } from './unfinishedDocuments';

/** Makes the papers of reviews that were completed when the app ended. */
export async function finishDocuments(): Promise<void> {
  for (const { title, options, forget } of unfinishedDocuments.all()) {
    // Its job may have left the device: new questions would be nobody's.
    const gone = async () => {
      forget();
      throw new Error(`The answers of ${options.type} are no longer on this device`);
    };
    const review = await Review.open(options, gone).catch(removal.err);
    if (!review) continue;
    const visit = options.ddid || options.diaryEntryId;
    const [[job = blankRemoval()], [entry = blankDiary()]] = await Promise.all([
      review.isJob ? removal.getByRp(options.key) : [],
      visit ? diary.getByMid(visit) : [],
    ]);
    await new ReviewReport(review, title).storePdfFor(job, entry);
  }
}
