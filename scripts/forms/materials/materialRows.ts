import type { DiaryEntry, JobLine } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import type { DiaryPair } from '#records/diary/diary';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { quantityColumns } from '#records/items/materials/quantities';
import { personName } from '#records/jobs/jobValues';
import { sum, toTwoDecimals } from '#values/money';
import { joinWithDashes } from '#values/text/strings';
import { isValidKey, varcheck } from '#values/varcheck';

export const materialRowColumns = [
  'tableID',
  'rpidnumber', // the number of the job
  'ddid', // the key of the appointment
  'rcdesc', // the name
  'rcdate',
  'rcdateiso',
  'rcactrate', // the office's price of one piece
  'rceach', // the price of one piece that the app has calculated
  'rcprice', // the price of all pieces
  'rcautocreate', // "Y" if the app has calculated the material from the inventory
  ...quantityColumns,
] as const;

type MaterialLine = Pick<JobLine, (typeof materialRowColumns)[number]>;

export interface MaterialRow extends MaterialLine {
  diary?: DiaryEntry;
  jobHeading: string;
  /** Sorts the jobs and, within a job, the diary entries by date and time. */
  jobSort: string;
}

/** With `onlyAssigned`, leaves out the materials of appointments that are assigned to others. */
export function joinDiaryEntries(
  lines: readonly MaterialLine[],
  entries: readonly DiaryPair[],
  onlyAssigned: boolean,
): MaterialRow[] {
  const entriesById = new Map(entries.map((entry) => [entry.diary.ddid, entry]));
  const entriesByJobNumber = new Map(entries.map((entry) => [entry.diary.rpidnumber, entry]));
  return lines.flatMap((line) => {
    const { rpidnumber: jobNumber, ddid: appointmentId } = line;
    const ownEntry = isValidKey(appointmentId) ? entriesById.get(appointmentId) : undefined;
    const appointment = ownEntry?.diary;
    if (!onlyAssigned) return { ...line, diary: appointment, jobHeading: jobNumber, jobSort: jobNumber };
    const entryOfJob = ownEntry ?? (isValidKey(jobNumber) ? entriesByJobNumber.get(jobNumber) : undefined);
    const isOfOthers = appointment && !isAssignedToUser(appointment);
    if (!entryOfJob || isOfOthers) return [];
    const jobHeading = joinWithDashes(jobNumber, personName(entryOfJob.removal));
    const jobSort = appointment ? `${jobNumber} - ${appointment.dddateiso}-${appointment.ddtime}` : jobNumber;
    return { ...line, diary: appointment, jobHeading, jobSort };
  });
}

type PricedLine = Pick<JobLine, 'rcact' | 'rcprice'>;

/**
 * As soon as anything was used, only used materials cost something. Until then, the total is an estimate with the
 * prices of all materials.
 */
export const hasUsedQuantities = (lines: readonly PricedLine[]): boolean =>
  lines.some(({ rcact: usedQuantity }) => Number(usedQuantity) > 0);

const isUsed = ({ rcact: usedQuantity }: PricedLine): boolean => !!Number(usedQuantity);

export function priceText(line: PricedLine, isAnythingUsed: boolean): string {
  const { rcprice: price } = line;
  if (!varcheck.isNum(price)) return PRICE_PENDING;
  return toTwoDecimals(isAnythingUsed && !isUsed(line) ? 0 : price);
}

export const isInTotal = (line: PricedLine, isAnythingUsed: boolean): boolean => isUsed(line) === isAnythingUsed;

export function groupTotal(lines: readonly PricedLine[], isAnythingUsed: boolean): string {
  const countedLines = lines.filter((line) => isInTotal(line, isAnythingUsed));
  return toTwoDecimals(sum(countedLines.map(({ rcprice: price }) => price)));
}
