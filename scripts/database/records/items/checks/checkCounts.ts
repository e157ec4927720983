import type { DiaryCheckResult, JobLine } from '#database/rows';
import { plainDates } from '#values/time/dates';
import { isVoided } from '../voided';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from './checkColumns';

export interface CheckSummary {
  /** The number of the check, from 1. */
  checkIndex: number;
  /** The name of the check. */
  checkType: string;
  /** The number of items that were found. */
  checkYes: number;
  checkMissing: number;
  checkNotDelivered: number;
  checkNotCollected: number;
  checkTotal: number;
  checkBy: string;
  checkDate: string;
  checkDateISO: string;
  checkLocation: string;
  /** The key, type and time of the diary entry, if the company has a separate check for each entry. */
  checkDiary: string;
  checkDiaryType: string;
  checkTime: string;
}

type Line = Readonly<Partial<JobLine>>;

const createEmptySummary = (checkIndex: number, checkType: string, checkTotal: number): CheckSummary => ({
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

function countResult(summary: CheckSummary, result?: string): void {
  if (result === 'Y') summary.checkYes++;
  else if (result === 'M') summary.checkMissing++;
  else if (result === 'D') summary.checkNotDelivered++;
  else if (result === 'C') summary.checkNotCollected++;
}

export const isCheckable = (line: Line): boolean => !isVoided(line);

/** Takes the names from the first item that has them, because an item that was added later may have none yet. */
export function namesOfChecks(lines: readonly Line[]): string[] {
  const lineWithNames = lines.find((line) => line.rcmarktypeall && isCheckable(line));
  return splitCheckNames(lineWithNames?.rcmarktypeall).slice(0, MAX_CHECKS);
}

/**
 * Each item stores the person, the date and the location of the check. If they differ, the last item counts. For the
 * location, items that were not found yet take precedence: if the crew has moved on to another location, these items
 * have the new one.
 */
export function summarizeChecks(
  items: readonly Line[],
  names: readonly string[] = namesOfChecks(items),
): CheckSummary[] {
  const checkableItems = items.filter(isCheckable);
  return names.map((name, index) => {
    const summary = createEmptySummary(index + 1, name, checkableItems.length);
    const columns = columnsOfCheck(index + 1);
    for (const item of checkableItems) countResult(summary, item[columns.result]);
    const itemWithDate = checkableItems.findLast((item) => item[columns.date]);
    summary.checkDate = itemWithDate?.[columns.date] ?? '';
    summary.checkDateISO = itemWithDate?.[columns.dateISO] ?? '';
    summary.checkBy = checkableItems.findLast((item) => item[columns.by])?.[columns.by] ?? '';
    const itemsWithLocation = checkableItems.filter((item) => item[columns.location]);
    const lastItemNotFound = itemsWithLocation.findLast((item) => item[columns.result] !== 'Y');
    summary.checkLocation = (lastItemNotFound ?? itemsWithLocation.at(-1))?.[columns.location] ?? '';
    return summary;
  });
}

export const appointmentCheckName = (entryType: string, entryId: string): string => `${entryType} : ${entryId}`;

function summarizeEntryCheck(results: readonly DiaryCheckResult[], index: number): CheckSummary {
  const { cltype: entryType, clcredid: entryId, clddtime: time } = results[0] as DiaryCheckResult;
  const summary = createEmptySummary(index + 1, appointmentCheckName(entryType, entryId), results.length);
  for (const { clcheckedoff: result } of results) countResult(summary, result);
  const lastDate = results.findLast((row) => row.cldate)?.cldate ?? '';
  return {
    ...summary,
    checkDiary: entryId,
    checkDiaryType: entryType,
    checkTime: time,
    // If a colleague has done the check, only the items with a result have a location.
    checkLocation: results.find((row) => row.clchecklocation)?.clchecklocation ?? '',
    checkDate: lastDate,
    checkDateISO: lastDate && plainDates.defToIso(lastDate),
    checkBy: results.findLast((row) => row.clcheckby)?.clcheckby ?? '',
  };
}

/** The oldest entry comes first. */
export function summarizeAppointmentChecks(rows: readonly DiaryCheckResult[]): CheckSummary[] {
  const results = rows.filter(({ clcustid: itemId }) => itemId);
  const entryIds = new Set(results.map(({ clcredid: entryId }) => entryId));
  return [...entryIds]
    .sort((a, b) => Number(a) - Number(b))
    .map((entryId) => results.filter(({ clcredid }) => clcredid === entryId))
    .map(summarizeEntryCheck);
}
