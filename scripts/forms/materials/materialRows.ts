import type { Diary, Remcost } from '#database/rows';
import { isAssignedToUser } from '#records/diary/assigned';
import type { DiaryPair } from '#records/diary/diary';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { quantityColumns } from '#records/items/materials/quantities';
import { personName } from '#records/jobs/jobValues';
import { sum, toTwoDecimals } from '#values/money';
import { joinWithDashes } from '#values/text/strings';
import { isValidKey, varcheck } from '#values/varcheck';

export const materialRowColumns = [
  'tableID',
  'rpidnumber',
  'ddid',
  'rcdesc',
  'rcdate',
  'rcdateiso',
  'rcactrate',
  'rceach',
  'rcprice',
  'rcautocreate',
  ...quantityColumns,
] as const;

type Listed = Pick<Remcost, (typeof materialRowColumns)[number]>;

export interface MaterialRow extends Listed {
  /** The action that it is booked on. */
  diary?: Diary;
  /** The heading of its job, and its place among the jobs. */
  removal: string;
  jobSort: string;
}

/** The lines with their actions. With `onlyAssigned`, only those of the user's actions and those of a job as a whole. */
export function joinDiaryEntries(
  lines: readonly Listed[],
  entries: readonly DiaryPair[],
  onlyAssigned: boolean,
): MaterialRow[] {
  const byAction = new Map(entries.map((pair) => [pair.diary.ddid, pair]));
  const byJob = new Map(entries.map((pair) => [pair.diary.rpidnumber, pair]));
  return lines.flatMap((line) => {
    const { rpidnumber, ddid } = line;
    const action = isValidKey(ddid) ? byAction.get(ddid) : undefined;
    const diary = action?.diary;
    if (!onlyAssigned) return { ...line, diary, removal: rpidnumber, jobSort: rpidnumber };
    const pair = action ?? (isValidKey(rpidnumber) ? byJob.get(rpidnumber) : undefined);
    if (!pair || (diary && !isAssignedToUser(diary))) return [];
    const removal = joinWithDashes(rpidnumber, personName(pair.removal));
    const jobSort = diary ? `${rpidnumber} - ${diary.dddateiso}-${diary.ddtime}` : rpidnumber;
    return { ...line, diary, removal, jobSort };
  });
}

type Priced = Pick<Remcost, 'rcact' | 'rcprice'>;

/** Once anything was used, prices of mere estimates don't stand beside those of what was used. */
export const hasUsedQuantities = (lines: readonly Priced[]): boolean => lines.some(({ rcact }) => Number(rcact) > 0);

const isUsed = ({ rcact }: Priced): boolean => !!Number(rcact);

export function priceText(line: Priced, actuals: boolean): string {
  if (!varcheck.isNum(line.rcprice)) return PRICE_PENDING;
  return toTwoDecimals(actuals && !isUsed(line) ? 0 : line.rcprice);
}

export const isInTotal = (line: Priced, actuals: boolean): boolean => isUsed(line) === actuals;

export const groupTotal = (lines: readonly Priced[], actuals: boolean): string =>
  toTwoDecimals(sum(lines.filter((line) => isInTotal(line, actuals)).map(({ rcprice }) => rcprice)));
