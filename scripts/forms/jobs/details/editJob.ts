import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { preSave } from './derived';
import { client, destination, information, origin } from './jobFields';

const editors = {
  Information: () => [...client, ...information(false)],
  Uplift: () => origin(false),
  Delivery: () => destination(false),
  Job: () => [...client, ...origin(true), ...destination(true), ...information(true)],
} satisfies Record<string, () => Fields<Removal>>;

/** Opens a part of the current job, or all of it, as it is stored now. */
export async function editJob(kind: keyof typeof editors = 'Job'): Promise<void> {
  const { tableID } = current.removal;
  const [item] = await currentVisit().keep(removal.getByTid(tableID));
  if (!item) return;
  const answer = await dynamicModal.open<Removal>({
    title: 'Edit Job',
    table: 'Removal',
    item,
    values: editors[kind](),
    preSave,
    following: custcon.followersOfJob,
  });
  if (answer && (await removal.getByTid(tableID)).length) await reloadCurrentRemoval();
}
