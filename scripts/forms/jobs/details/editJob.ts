import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { custcon, officeNameOfJob } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { client, destination, information, origin } from './jobFields';

const editors = {
  Information: () => [...client, ...information()],
  Uplift: origin,
  Delivery: destination,
} satisfies Record<string, () => Fields<Removal>>;

const KGS_IN_A_POUND = 0.453592;

const DAY_FIRST = /^\d\d?([/.-])\d\d?\1(\d\d|\d{4})$/;

/** The only day that a text can mean, in ISO form. */
function dayIn(text: string): string {
  if (!text) return '';
  const isDayFirst = DAY_FIRST.test(text) && !dates.displayFormat().startsWith('M');
  return dates.toIso(text) || (isDayFirst ? dates.defToIso(text) : '');
}

/** What is told in two ways follows its field, and only a change of it: the office's own names, days and figures stay. */
export function preSave(row: Partial<Removal>, item: Partial<Removal>): Partial<Removal> {
  const hasChanged = (column: keyof Removal) => row[column] !== undefined && row[column] !== item[column];
  const { rnl, rsmestmove = '' } = row;
  const isRenamed = (['rlast', 'rtitle', 'rfirst'] as const).some(hasChanged);
  return {
    // A field for dates fills in both.
    ...(hasChanged('rsmestmove') && { rsmestmoveiso: dayIn(rsmestmove.trim()) }),
    ...row,
    ...(isRenamed && { rname: officeNameOfJob(row) }),
    ...(hasChanged('rnl') && { rlbs: rnl, rkgs: (varcheck.getValidParseFloatValue(rnl) * KGS_IN_A_POUND).toFixed(2) }),
  };
}

/** Opens a part of the current job, as it is stored now. */
export async function editJob(kind: keyof typeof editors): Promise<void> {
  const { tableID } = current.removal;
  const [item] = await currentVisit().throwIfEnded(removal.getByTid(tableID));
  if (!item) return;
  const answer = await dynamicModal.open<Removal>({
    title: 'Edit Job',
    table: 'Removal',
    item,
    values: editors[kind](),
    preSave,
    getDependentRows: custcon.createContactChanges,
  });
  if (answer && (await removal.getByTid(tableID)).length) await reloadCurrentRemoval();
}
