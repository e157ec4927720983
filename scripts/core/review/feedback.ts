import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork } from '#records/reviews/reviewRows';

/** Call this after the user's feedback about the app was sent. `reportId` is the row ID of its report. */
export const deleteFeedback = (reportId: number): Promise<void> =>
  enqueueReviewWork(async () => {
    const [answers, files] = await Promise.all([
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
