import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { followersOfJob } from '#records/jobs/followers';
import { hasGoods } from '#records/jobs/goodsTotals';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { preSave } from './derived';
import { client, destination, information, origin } from './jobFields';

const editors = {
  Information: (isCounted) => [...client, ...information(false, isCounted)],
  Uplift: () => origin(false),
  Delivery: () => destination(false),
  Job: (isCounted) => [...client, ...origin(true), ...destination(true), ...information(true, isCounted)],
} satisfies Record<string, (isCounted: boolean) => Fields<Removal>>;

/** Opens a part of the current job, or all of it, as it is stored now. */
export async function editJob(kind: keyof typeof editors = 'Job'): Promise<void> {
  const { tableID, rnumber } = current.removal;
  const [[item], isCounted] = await currentVisit().keep(Promise.all([removal.getByTid(tableID), hasGoods(rnumber)]));
  if (!item) return;
  const values = editors[kind](isCounted);
  const answer = await dynamicModal.open<Removal>({
    title: 'Edit Job',
    table: 'Removal',
    item,
    values,
    preSave,
    following: (job, changed) => followersOfJob(item, job, changed),
  });
  if (answer && (await removal.getByTid(tableID)).length) await reloadCurrentRemoval();
}
