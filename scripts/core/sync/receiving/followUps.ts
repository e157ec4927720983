import { database } from '#database/database';
import { code } from '#records/codes/code';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { enqueueReviewWork, reviewKeyOf, updateFollowUps } from '#records/reviews/reviewRows';
import { isSameSession, type SyncRun } from '../run/run';

/*
 * Which questions a review has follows from its answers. When two phones have answered the same question, the one answer
 * that stays may meet the other's follow-up questions.
 */

/** The questions that were answered here since the office was last told: by row id. To be read before a reply is stored. */
export async function readPendingAnswerIds({ db }: SyncRun): Promise<number[]> {
  const query = "SELECT DISTINCT CAST(sid AS INTEGER) AS id FROM Sync WHERE stable = 'Rating' AND sstatus != 'D'";
  return (await database.qp<{ id: number }>({ query, db })).map(({ id }) => id);
}

/** Brings in the follow-up questions for which the answers to these questions ask, and takes away the others. */
export async function updateFollowUpsAfterSync(run: SyncRun, ids: readonly number[]): Promise<void> {
  if (!ids.length) return;
  const conditionals = (await code.getByType('Rating')).filter(({ ccondparent }) => ccondparent);
  const parents = new Set(conditionals.map(({ ccondparent }) => ccondparent));
  for (const { tableID, racode } of await rating.get([{ name: 'tableID', op: 'in', val: [...ids] }])) {
    if (!parents.has(racode)) continue;
    await enqueueReviewWork(async () => {
      const [parent] = isSameSession(run) ? await rating.getByTid(tableID) : [];
      if (!parent) return;
      const [job] = await removal.get({ rnumber: parent.rpidnumber });
      const { ratype, radate, radateiso, raentby, rabrch, payid, raguid } = parent;
      const request = { date: radate, dateiso: radateiso, user: raentby, branch: rabrch, payid, guid: raguid };
      await updateFollowUps(reviewKeyOf(parent), parent, conditionals, { ...request, type: job?.rtype ?? ratype });
    });
  }
}
