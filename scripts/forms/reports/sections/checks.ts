import type { Claimentity, Remcost } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import {
  type CheckSummary,
  isCheckable,
  summarizeChecks,
  summarizeEntryChecks,
} from '#records/items/checks/checkCounts';
import { isAtEntry } from '#records/items/entriesOfLine';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { isSettingOn } from '#session/codes';
import { reportChecksTemplate } from '#templates/reports/sections/reportChecksTemplate';
import type { Section } from '../build/section';
import { reportEntryId } from './common';

/** What was checked off of these lines at one diary entry, or without one at any. */
export async function readTicks(
  lines: readonly Pick<Remcost, 'riid' | 'rctype' | 'rcdiary'>[],
  credid: string,
): Promise<Claimentity[]> {
  const ids = lines.filter((line) => line.riid && (!credid || isAtEntry(line, credid))).map(({ riid }) => riid);
  return ids.length ? claimentity.get({ custid: ids.join(), ...omitBlank({ credid }) }) : [];
}

/** Of a colleague's check only the marked rows reach this device, so the total is taken from the entry's lines. */
async function checksByEntry(lines: readonly Remcost[], credid: string): Promise<CheckSummary[]> {
  const claims = await readTicks(lines, credid);
  return summarizeEntryChecks(claims).map((check) => {
    const marked = claims.filter(({ clcredid }) => clcredid === check.checkDiary).map(({ clcustid }) => clcustid);
    const due = lines.filter((line) => Number(line.riid) !== 0 && isAtEntry(line, check.checkDiary));
    const checkTotal = new Set([...marked, ...due.map(({ riid }) => riid)]).size;
    return { ...check, checkType: check.checkDiaryType, checkTotal };
  });
}

/** How far each check of the packed goods has come. */
export const checkSummary: Section<CheckSummary[]> = {
  async load(report) {
    const { rp } = report;
    if (!rp) return undefined;
    const lines = await remcost.get({ rp, type: ITEM_TYPES, reminvent: 'Y', estAct: 'A' });
    const checks = isSettingOn('SingleCheckOffByDiary')
      ? await checksByEntry(lines.filter(isCheckable), reportEntryId(report))
      : summarizeChecks(lines);
    return checks.length ? checks : undefined;
  },
  draw: (checks, report) => ({
    reportCheckSummaryDiv: reportChecksTemplate(
      checks,
      !isSettingOn('SingleCheckOffByDiary') || !!reportEntryId(report),
    ),
  }),
};
