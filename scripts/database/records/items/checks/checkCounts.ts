import type { Claimentity, Remcost } from '#database/rows';
import { plainDates } from '#values/time/dates';
import { isVoided } from '../voided';
import { columnsOfCheck, MAX_CHECKS, splitCheckNames } from './checkColumns';

/** The progress of one check: how many items were found, and by whom, when and where. */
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
  /** The id, type and time of the diary entry, if the office has a separate check for each entry. */
  checkDiary: string;
  checkDiaryType: string;
  checkTime: string;
}

type Line = Readonly<Partial<Remcost>>;

/** Returns the progress of a check in which nothing was found yet. */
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

/**
 * Returns the names of the job's checks. They are stored in each line, but a line that was added later may not have
 * them yet. So the first line that has them decides.
 */
export const namesOfChecks = (lines: readonly Line[]): string[] =>
  splitCheckNames(lines.find((line) => line.rcmarktypeall && isCheckable(line))?.rcmarktypeall).slice(0, MAX_CHECKS);

/**
 * Returns the progress of each check of a job. The person and the date are those of the last line that has them. The
 * location is that of the last item that wasn't found yet: if the crew goes on at another location, the items that were
 * found before keep theirs.
 */
export function summarizeChecks(
  lines: readonly Line[],
  names: readonly string[] = namesOfChecks(lines),
): CheckSummary[] {
  const checkableLines = lines.filter(isCheckable);
  return names.map((name, index) => {
    const summary = createEmptySummary(index + 1, name, checkableLines.length);
    const { result, by, date, dateISO, location } = columnsOfCheck(index + 1);
    for (const line of checkableLines) countResult(summary, line[result]);
    const lineWithDate = checkableLines.findLast((line) => line[date]);
    summary.checkDate = lineWithDate?.[date] ?? '';
    summary.checkDateISO = lineWithDate?.[dateISO] ?? '';
    summary.checkBy = checkableLines.findLast((line) => line[by])?.[by] ?? '';
    const linesWithLocation = checkableLines.filter((line) => line[location]);
    const lastUnfoundLine = linesWithLocation.findLast((line) => line[result] !== 'Y');
    summary.checkLocation = (lastUnfoundLine ?? linesWithLocation.at(-1))?.[location] ?? '';
    return summary;
  });
}

/** Returns the name of the check at a diary entry, such as "Uplift : 1234". */
export const appointmentCheckName = (type: string, ddid: string): string => `${type} : ${ddid}`;

/** Returns the progress of the check at one diary entry. Each row is the result of one item there. */
function summarizeEntryCheck(rowsOfEntry: readonly Claimentity[], index: number): CheckSummary {
  const { cltype, clcredid, clddtime } = rowsOfEntry[0] as Claimentity;
  const summary = createEmptySummary(index + 1, appointmentCheckName(cltype, clcredid), rowsOfEntry.length);
  for (const row of rowsOfEntry) countResult(summary, row.clcheckedoff);
  const checkDate = rowsOfEntry.findLast((row) => row.cldate)?.cldate ?? '';
  return {
    ...summary,
    checkDiary: clcredid,
    checkDiaryType: cltype,
    checkTime: clddtime,
    // If a colleague has done the check, only the items with a result have a location.
    checkLocation: rowsOfEntry.find((row) => row.clchecklocation)?.clchecklocation ?? '',
    checkDate,
    checkDateISO: checkDate && plainDates.defToIso(checkDate),
    checkBy: rowsOfEntry.findLast((row) => row.clcheckby)?.clcheckby ?? '',
  };
}

/**
 * Returns the progress of the check at each diary entry, the oldest entry first. This is for offices with a separate
 * check for each entry. Each row of the table `Claimentity` is the result of one item at one entry.
 */
export function summarizeAppointmentChecks(rows: readonly Claimentity[]): CheckSummary[] {
  const rowsOfItems = rows.filter(({ clcustid }) => clcustid);
  return [...new Set(rowsOfItems.map(({ clcredid }) => clcredid))]
    .sort((a, b) => Number(a) - Number(b))
    .map((entryId) => rowsOfItems.filter(({ clcredid }) => clcredid === entryId))
    .map(summarizeEntryCheck);
}
