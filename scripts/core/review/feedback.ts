import { file } from '#records/files/file';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork } from '#records/reviews/reviewRows';

/** Clears the feedback about the app once it has been sent: its answers, their pictures, and the report made of them. */
export const deleteFeedback = (reportId: number): Promise<void> =>
  enqueueReviewWork(async () => {
    const [rows, files] = await Promise.all([
      rating.get([{ name: 'ratype', op: 'co', val: 'tavufeedback' }], { fields: ['tableID'] }),
      file.readSummaries(),
    ]);
    const answers = new Set(rows.map(({ tableID }) => String(tableID)));
    const own = files.filter(
      ({ tableID, firef, fitable, fitype }) =>
        tableID === reportId || (answers.has(firef) && (fitable === 'Rating' || fitype === 'Signature')),
    );
    await Promise.all([
      ...rows.map(({ tableID }) => rating.del(tableID)),
      ...own.map(({ tableID }) => file.del(tableID)),
    ]);
  });
