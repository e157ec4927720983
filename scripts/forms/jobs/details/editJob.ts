import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import type { Job } from '#database/rows';
import { reloadCurrentJob } from '#records/diary/currentJob';
import { custcon, formatCustomerLastNameFirst } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { clientFields, destinationFields, informationFields, originFields } from './jobFields';

const fieldsOfPart = {
  Information: () => [...clientFields, ...informationFields()],
  Uplift: originFields,
  Delivery: destinationFields,
} satisfies Record<string, () => Fields<Job>>;

const KGS_IN_A_POUND = 0.453592;

/** A date such as "5/2/27", "05.02.27" or "05-02-2027". */
const DAY_FIRST = /^\d\d?([/.-])\d\d?\1(\d\d|\d{4})$/;

/**
 * Returns an empty text if the user has entered something else than a date, such as "mid March". A date such as
 * "05/02/27" isn't converted if the company writes the month first, because it is then unclear which day is meant.
 */
function parseMoveDate(text: string): string {
  if (!text) return '';
  const isDayFirst = DAY_FIRST.test(text) && !dates.displayFormat().startsWith('M');
  return dates.toIso(text) || (isDayFirst ? dates.defToIso(text) : '');
}

/** Only the values that depend on a changed one are updated, because the office may have entered the others by hand. */
export function preSave(row: Partial<Job>, storedJob: Partial<Job>): Partial<Job> {
  const hasChanged = (column: keyof Job) => row[column] !== undefined && row[column] !== storedJob[column];
  const { rnl: pounds, rsmestmove: moveDate = '' } = row;
  const hasNewName = hasChanged('rlast') || hasChanged('rtitle') || hasChanged('rfirst');
  const hasNewDate = hasChanged('rsmestmove');
  const hasNewWeight = hasChanged('rnl');
  const kilograms = varcheck.getValidParseFloatValue(pounds) * KGS_IN_A_POUND;
  return {
    // If the form has a date field, `row` already has the ISO date, which takes precedence.
    ...(hasNewDate && { rsmestmoveiso: parseMoveDate(moveDate.trim()) }),
    ...row,
    ...(hasNewName && { rname: formatCustomerLastNameFirst(row) }),
    ...(hasNewWeight && { rlbs: pounds, rkgs: kilograms.toFixed(2) }),
  };
}

export async function editJob(part: keyof typeof fieldsOfPart): Promise<void> {
  const { tableID } = current.removal;
  const [storedJob] = await currentVisit().throwIfEnded(removal.getByTid(tableID));
  if (!storedJob) return;
  const answer = await dynamicModal.open<Job>({
    title: 'Edit Job',
    table: 'Removal',
    item: storedJob,
    values: fieldsOfPart[part](),
    preSave,
    getDependentRows: custcon.createContactChanges,
  });
  // The job may have been removed from this device while the form was open.
  if (answer && (await removal.getByTid(tableID)).length) await reloadCurrentJob();
}
