import { personName } from '#core/summary/jobValues';
import type { Diary, Remcost } from '#database/rows';
import { isAssigned } from '#records/diary/assigned';
import type { DiaryPair } from '#records/diary/diary';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { quantityColumns } from '#records/items/materials/quantities';
import { cents, sum } from '#values/money';
import { dashed } from '#values/text/strings';
import { isKey, varcheck } from '#values/varcheck';

export const listedColumns = [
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

type Listed = Pick<Remcost, (typeof listedColumns)[number]>;

export interface MaterialRow extends Listed {
  /** The action that it is booked on. */
  diary?: Diary;
  /** The heading of its job, and its place among the jobs. */
  removal: string;
  jobSort: string;
}

/** The lines with their actions. With `onlyAssigned`, only those of the user's actions and those of a job as a whole. */
export function joined(lines: readonly Listed[], entries: readonly DiaryPair[], onlyAssigned: boolean): MaterialRow[] {
  const byAction = new Map(entries.map((pair) => [pair.diary.ddid, pair]));
  const byJob = new Map(entries.map((pair) => [pair.diary.rpidnumber, pair]));
  return lines.flatMap((line) => {
    const { rpidnumber, ddid } = line;
    const action = isKey(ddid) ? byAction.get(ddid) : undefined;
    const diary = action?.diary;
    if (!onlyAssigned) return { ...line, diary, removal: rpidnumber, jobSort: rpidnumber };
    const pair = action ?? (isKey(rpidnumber) ? byJob.get(rpidnumber) : undefined);
    if (!pair || (diary && !isAssigned(diary))) return [];
    const removal = dashed(rpidnumber, personName(pair.removal));
    const jobSort = diary ? `${rpidnumber} - ${diary.dddateiso}-${diary.ddtime}` : rpidnumber;
    return { ...line, diary, removal, jobSort };
  });
}

type Priced = Pick<Remcost, 'rcact' | 'rcprice'>;

/** Once anything was used, prices of mere estimates don't stand beside those of what was used. */
export const hasActuals = (lines: readonly Priced[]): boolean => lines.some(({ rcact }) => Number(rcact) > 0);

const isUsed = ({ rcact }: Priced): boolean => !!Number(rcact);

export function shownPrice(line: Priced, actuals: boolean): string {
  if (!varcheck.isNum(line.rcprice)) return UNPRICED;
  return cents(actuals && !isUsed(line) ? 0 : line.rcprice);
}

export const isCounted = (line: Priced, actuals: boolean): boolean => isUsed(line) === actuals;

export const groupTotal = (lines: readonly Priced[], actuals: boolean): string =>
  cents(sum(lines.filter((line) => isCounted(line, actuals)).map(({ rcprice }) => rcprice)));
