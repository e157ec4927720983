import type { Claimentity, Remcost } from '#database/rows';
import { plainDates } from '#values/time/dates';
import { isVoided } from '../voided';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from './checkColumns';

/** How far one check has come. */
export interface CheckSummary {
  /** Its place among the checks, from 1. */
  checkIndex: number;
  checkType: string;
  checkYes: number;
  checkMissing: number;
  checkNotDelivered: number;
  checkNotCollected: number;
  checkTotal: number;
  checkBy: string;
  checkDate: string;
  checkDateISO: string;
  checkLocation: string;
  /** Where each diary entry is a check: the entry's id, its type and its time. */
  checkDiary: string;
  checkDiaryType: string;
  checkTime: string;
}

type Line = Readonly<Partial<Remcost>>;

const blank = (checkIndex: number, checkType: string, checkTotal: number): CheckSummary => ({
  checkIndex,
  checkType,
  checkTotal,
  checkYes: 0,
  checkMissing: 0,
  checkNotDelivered: 0,
  checkNotCollected: 0,
  checkBy: '',
  checkDate: '',
  checkDateISO: '',
  checkLocation: '',
  checkDiary: '',
  checkDiaryType: '',
  checkTime: '',
});

function count(check: CheckSummary, letter?: string): void {
  if (letter === 'Y') check.checkYes++;
  else if (letter === 'M') check.checkMissing++;
  else if (letter === 'D') check.checkNotDelivered++;
  else if (letter === 'C') check.checkNotCollected++;
}

export const isCheckable = (line: Line): boolean => !isVoided(line);

/** A line that was added after the checks were named does not know them yet: the first that does speaks for the job. */
export const namesOfChecks = (lines: readonly Line[]): string[] =>
  splitCheckNames(lines.find((line) => line.rcmarktypeall && isCheckable(line))?.rcmarktypeall).slice(0, MAX_CHECKS);

/**
 * One row for each check. Who and when are those of the last line that says so; where, of the last that is still open:
 * who goes on with the check elsewhere moves nothing that it has found.
 */
export function summarizeChecks(
  lines: readonly Line[],
  names: readonly string[] = namesOfChecks(lines),
): CheckSummary[] {
  const counted = lines.filter(isCheckable);
  return names.map((name, place) => {
    const check = blank(place + 1, name, counted.length);
    const { result, by, date, dateISO, location } = columnsOfCheck(place + 1);
    for (const line of counted) count(check, line[result]);
    const dated = counted.findLast((line) => line[date]);
    check.checkDate = dated?.[date] ?? '';
    check.checkDateISO = dated?.[dateISO] ?? '';
    check.checkBy = counted.findLast((line) => line[by])?.[by] ?? '';
    const placed = counted.filter((line) => line[location]);
    check.checkLocation = (placed.findLast((line) => line[result] !== 'Y') ?? placed.at(-1))?.[location] ?? '';
    return check;
  });
}

export const entryCheckName = (type: string, ddid: string): string => `${type} : ${ddid}`;

function countVisit(rows: readonly Claimentity[], place: number): CheckSummary {
  const { cltype, clcredid, clddtime } = rows[0] as Claimentity;
  const check = blank(place + 1, entryCheckName(cltype, clcredid), rows.length);
  for (const row of rows) count(check, row.clcheckedoff);
  const checkDate = rows.findLast((row) => row.cldate)?.cldate ?? '';
  return {
    ...check,
    checkDiary: clcredid,
    checkDiaryType: cltype,
    checkTime: clddtime,
    // Of a colleague's check only the marked rows know the place.
    checkLocation: rows.find((row) => row.clchecklocation)?.clchecklocation ?? '',
    checkDate,
    checkDateISO: checkDate && plainDates.defToIso(checkDate),
    checkBy: rows.findLast((row) => row.clcheckby)?.clcheckby ?? '',
  };
}

/** Where each diary entry is a check of its own: one row for each, the oldest entry first. */
export function summarizeEntryChecks(rows: readonly Claimentity[]): CheckSummary[] {
  const ofLines = rows.filter(({ clcustid }) => clcustid);
  return [...new Set(ofLines.map(({ clcredid }) => clcredid))]
    .sort((a, b) => Number(a) - Number(b))
    .map((ddid) => ofLines.filter(({ clcredid }) => clcredid === ddid))
    .map(countVisit);
}
