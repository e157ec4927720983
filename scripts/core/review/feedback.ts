import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork } from '#records/reviews/reviewRows';

/**
 * Deletes the user's feedback about the app from the device after it was sent: the answers, their photos and
 * signatures, and the report with the row ID `reportId`.
 */
export const deleteFeedback = (reportId: number): Promise<void> =>
  enqueueReviewWork(async () => {
    const [answers, files] = await Promise.all([
      // The feedback is a review whose type (`ratype`) contains this text.
      rating.get([{ name: 'ratype', op: 'co', val: 'tavufeedback' }], { fields: ['tableID'] }),
      file.readSummaries(),
    ]);
    const answerIds = new Set(answers.map(({ tableID }) => String(tableID)));
    const feedbackFiles = files.filter(({ tableID, firef: ownerId, fitable: ownerTable, fitype: type }) => {
      const isReport = tableID === reportId;
      const belongsToAnswer = answerIds.has(ownerId) && (ownerTable === 'Rating' || type === 'Signature');
      return isReport || belongsToAnswer;
    });
    await Promise.all([
      ...answers.map(({ tableID }) => rating.del(tableID)),
      ...feedbackFiles.map(({ tableID }) => file.del(tableID)),
    ]);
  });
