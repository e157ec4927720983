import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork } from '#records/reviews/reviewRows';

/**
 * Deletes the user's feedback about the app after it was sent: the answers, their photos and signatures, and the
 * report.
 */
export const deleteFeedback = (reportId: number): Promise<void> =>
  enqueueReviewWork(async () => {
    const [answers, files] = await Promise.all([
      rating.get([{ name: 'ratype', op: 'co', val: 'tavufeedback' }], { fields: ['tableID'] }),
      file.readSummaries(),
    ]);
    const answerIds = new Set(answers.map(({ tableID }) => String(tableID)));
    const feedbackFiles = files.filter(
      ({ tableID, firef, fitable, fitype }) =>
        tableID === reportId || (answerIds.has(firef) && (fitable === 'Rating' || fitype === 'Signature')),
    );
    await Promise.all([
      ...answers.map(({ tableID }) => rating.del(tableID)),
      ...feedbackFiles.map(({ tableID }) => file.del(tableID)),
    ]);
  });
