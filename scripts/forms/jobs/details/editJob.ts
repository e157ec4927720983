import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { custcon, filedName } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { varcheck } from '#values/varcheck';
import { client, destination, information, origin } from './jobFields';

const editors = {
  Information: () => [...client, ...information()],
  Uplift: origin,
  Delivery: destination,
} satisfies Record<string, () => Fields<Removal>>;

const KGS_IN_A_POUND = 0.453592;

/** The filed name and the weights follow their fields, and only a change of these: the office's own figures stay. */
export function preSave(row: Partial<Removal>, item: Partial<Removal>): Partial<Removal> {
  const hasChanged = (column: keyof Removal) => row[column] !== undefined && row[column] !== item[column];
  const { rnl } = row;
  const isRenamed = (['rlast', 'rtitle', 'rfirst'] as const).some(hasChanged);
  return {
    ...row,
    ...(isRenamed && { rname: filedName(row) }),
    ...(hasChanged('rnl') && { rlbs: rnl, rkgs: (varcheck.getValidParseFloatValue(rnl) * KGS_IN_A_POUND).toFixed(2) }),
  };
}

/** Opens a part of the current job, as it is stored now. */
export async function editJob(kind: keyof typeof editors): Promise<void> {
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
