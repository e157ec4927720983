import { database } from '#database/database';
import { code } from '#records/codes/code';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork, reviewKeyOf, updateFollowUps } from '#records/reviews/reviewRows';
import { isUserStillSignedIn, type SyncRun } from '../run/run';

/*
 * Some questions of a review are follow-ups: they are only asked after a certain answer to another question. If two
 * colleagues have answered the same question differently, only one answer stays. Then the review may have the
 * follow-ups of the other answer, which have to be replaced.
 */

/** Call this before the reply is stored, because acknowledged answers then leave the change log. */
export async function readPendingAnswerIds({ db }: SyncRun): Promise<number[]> {
  const query = "SELECT DISTINCT CAST(sid AS INTEGER) AS id FROM Sync WHERE stable = 'Rating' AND sstatus != 'D'";
  return (await database.qp<{ id: number }>({ query, db })).map(({ id }) => id);
}

export async function updateFollowUpsAfterSync(run: SyncRun, answerIds: readonly number[]): Promise<void> {
  if (!answerIds.length) return;
  const followUpQuestions = (await code.getByType('Rating')).filter(({ ccondparent: parent }) => parent);
  const parentQuestions = new Set(followUpQuestions.map(({ ccondparent: parent }) => parent));
  const possibleParents = await rating.get([{ name: 'tableID', op: 'in', val: [...answerIds] }]);
  for (const { tableID: answerId, racode: question } of possibleParents) {
    if (!parentQuestions.has(question)) continue;
    await enqueueReviewWork(async () => {
      const [answer] = isUserStillSignedIn(run) ? await rating.getByTid(answerId) : [];
      if (!answer) return;
      const [job] = await removal.get({ rnumber: answer.rpidnumber });
      // New follow-ups get the same date, author and branch as the answer.
      const { ratype, radate, radateiso, raentby, rabrch, payid, raguid } = answer;
      const request = { date: radate, dateiso: radateiso, user: raentby, branch: rabrch, payid, guid: raguid };
      await updateFollowUps(reviewKeyOf(answer), answer, followUpQuestions, { ...request, type: job?.rtype ?? ratype });
    });
  }
}
