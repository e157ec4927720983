import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { custcon, officeNameOfJob } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { clientFields, destinationFields, informationFields, originFields } from './jobFields';

/** The fields of each part of a job that can be edited. */
const fieldsOfPart = {
  Information: () => [...clientFields, ...informationFields()],
  Uplift: originFields,
  Delivery: destinationFields,
} satisfies Record<string, () => Fields<Removal>>;

const KGS_IN_A_POUND = 0.453592;

/** A date such as "5/2/27", "05.02.27" or "05-02-2027". */
const DAY_FIRST = /^\d\d?([/.-])\d\d?\1(\d\d|\d{4})$/;

/**
 * Returns the date of the move in ISO form, or an empty text if the user has entered something else, such as "mid
 * March". A date such as "05/02/27" isn't converted if the company writes the month first, because it is then unclear
 * which day is meant.
 */
function parseMoveDate(text: string): string {
  if (!text) return '';
  const isDayFirst = DAY_FIRST.test(text) && !dates.displayFormat().startsWith('M');
  return dates.toIso(text) || (isDayFirst ? dates.defToIso(text) : '');
}

/**
 * Adds the values that follow from what the user has changed in a job: the full name from its parts, the ISO date from
 * the move date, and the weights from the weight in pounds. If the user hasn't changed a value, nothing that follows
 * from it changes, because the office may have stored something else.
 */
export function preSave(row: Partial<Removal>, storedJob: Partial<Removal>): Partial<Removal> {
  const hasChanged = (column: keyof Removal) => row[column] !== undefined && row[column] !== storedJob[column];
  const { rnl: pounds, rsmestmove: moveDate = '' } = row;
  const isRenamed = (['rlast', 'rtitle', 'rfirst'] as const).some(hasChanged);
  return {
    // This comes before the row, because a date field has already entered the ISO date there.
    ...(hasChanged('rsmestmove') && { rsmestmoveiso: parseMoveDate(moveDate.trim()) }),
    ...row,
    ...(isRenamed && { rname: officeNameOfJob(row) }),
    ...(hasChanged('rnl') && {
      rlbs: pounds,
      rkgs: (varcheck.getValidParseFloatValue(pounds) * KGS_IN_A_POUND).toFixed(2),
    }),
  };
}

/** Opens the form for a part of the current job, with the values that are stored now. */
export async function editJob(part: keyof typeof fieldsOfPart): Promise<void> {
  const { tableID } = current.removal;
  const [storedJob] = await currentVisit().throwIfEnded(removal.getByTid(tableID));
  if (!storedJob) return;
  const answer = await dynamicModal.open<Removal>({
    title: 'Edit Job',
    table: 'Removal',
    item: storedJob,
    values: fieldsOfPart[part](),
    preSave,
    getDependentRows: custcon.createContactChanges,
  });
  if (answer && (await removal.getByTid(tableID)).length) await reloadCurrentRemoval();
}
