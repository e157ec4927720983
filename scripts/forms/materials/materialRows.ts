import type { Diary, Remcost } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import type { DiaryPair } from '#records/diary/diary';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { quantityColumns } from '#records/items/materials/quantities';
import { personName } from '#records/jobs/jobValues';
import { sum, toTwoDecimals } from '#values/money';
import { joinWithDashes } from '#values/text/strings';
import { isValidKey, varcheck } from '#values/varcheck';

/** The columns that the list of materials reads. */
export const materialRowColumns = [
  'tableID',
  'rpidnumber', // the number of the job
  'ddid', // the diary entry
  'rcdesc',
  'rcdate',
  'rcdateiso',
  'rcactrate', // the office's price of one piece
  'rceach', // the price of one piece that the app has calculated
  'rcprice',
  'rcautocreate', // "Y" if the app has calculated the line from the inventory
  ...quantityColumns,
] as const;

type MaterialLine = Pick<Remcost, (typeof materialRowColumns)[number]>;

export interface MaterialRow extends MaterialLine {
  /** The diary entry to which the material was added. */
  diary?: Diary;
  /** The heading above the materials of the job. */
  jobHeading: string;
  /** Sorts the jobs, and within a job the diary entries by date and time. */
  jobSort: string;
}

/**
 * Returns the rows of the materials list: each line with its diary entry, if it has one. With `onlyAssigned`, leaves
 * out the materials of entries on which the user doesn't work. Materials of a job as a whole stay.
 */
export function joinDiaryEntries(
  lines: readonly MaterialLine[],
  entries: readonly DiaryPair[],
  onlyAssigned: boolean,
): MaterialRow[] {
  const pairsByEntry = new Map(entries.map((pair) => [pair.diary.ddid, pair]));
  const pairsByJob = new Map(entries.map((pair) => [pair.diary.rpidnumber, pair]));
  return lines.flatMap((line) => {
    const { rpidnumber: jobNumber, ddid: entryId } = line;
    const pairOfEntry = isValidKey(entryId) ? pairsByEntry.get(entryId) : undefined;
    const diary = pairOfEntry?.diary;
    if (!onlyAssigned) return { ...line, diary, jobHeading: jobNumber, jobSort: jobNumber };
    const pair = pairOfEntry ?? (isValidKey(jobNumber) ? pairsByJob.get(jobNumber) : undefined);
    if (!pair || (diary && !isAssignedToUser(diary))) return [];
    const jobHeading = joinWithDashes(jobNumber, personName(pair.removal));
    const jobSort = diary ? `${jobNumber} - ${diary.dddateiso}-${diary.ddtime}` : jobNumber;
    return { ...line, diary, jobHeading, jobSort };
  });
}

type PricedLine = Pick<Remcost, 'rcact' | 'rcprice'>;

/**
 * Whether any material was used. From then on, only used materials have a price, because otherwise the total would mix
 * them with estimates.
 */
export const hasUsedQuantities = (lines: readonly PricedLine[]): boolean =>
  lines.some(({ rcact }) => Number(rcact) > 0);

const isUsed = ({ rcact }: PricedLine): boolean => !!Number(rcact);

/**
 * Returns the price of a material, or "---" if the office hasn't set one. Once anything is used, unused ones cost 0.
 */
export function priceText(line: PricedLine, isAnythingUsed: boolean): string {
  if (!varcheck.isNum(line.rcprice)) return PRICE_PENDING;
  return toTwoDecimals(isAnythingUsed && !isUsed(line) ? 0 : line.rcprice);
}

/** Whether the price of a material counts. As soon as anything is used, only used materials count. */
export const isInTotal = (line: PricedLine, isAnythingUsed: boolean): boolean => isUsed(line) === isAnythingUsed;

export const groupTotal = (lines: readonly PricedLine[], isAnythingUsed: boolean): string =>
  toTwoDecimals(sum(lines.filter((line) => isInTotal(line, isAnythingUsed)).map(({ rcprice }) => rcprice)));
