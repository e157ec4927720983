import type { Claimentity, Remcost } from '#database/rows';
import { whereKnown } from '#records/base/filter';
import { type CheckSummary, countChecks, countVisits, isToCheck } from '#records/items/checks/checkCounts';
import { remcost } from '#records/items/remcost';
import { isAtVisit } from '#records/items/visits';
import { claimentity } from '#records/jobs/claimentity';
import { isYes } from '#session/codes';
import { reportChecksTemplate } from '#templates/reports/sections/reportChecksTemplate';
import type { Section } from '../build/section';
import { entryOf } from './common';

/** What was checked off of these lines at one diary entry, or without one at any. */
export async function claimsOf(
  lines: readonly Pick<Remcost, 'riid' | 'rctype' | 'rcdiary'>[],
  credid: string,
): Promise<Claimentity[]> {
  const ids = lines.filter((line) => line.riid && (!credid || isAtVisit(line, credid))).map(({ riid }) => riid);
  return ids.length ? claimentity.get({ custid: ids.join(), ...whereKnown({ credid }) }) : [];
}

/** Of a colleague's check only the marked rows reach this device, so the total is taken from the entry's lines. */
async function checksByEntry(lines: readonly Remcost[], credid: string): Promise<CheckSummary[]> {
  const claims = await claimsOf(lines, credid);
  return countVisits(claims).map((check) => {
    const marked = claims.filter(({ clcredid }) => clcredid === check.checkDiary).map(({ clcustid }) => clcustid);
    const due = lines.filter((line) => Number(line.riid) !== 0 && isAtVisit(line, check.checkDiary));
    const checkTotal = new Set([...marked, ...due.map(({ riid }) => riid)]).size;
    return { ...check, checkType: check.checkDiaryType, checkTotal };
  });
}

/** How far each check of the packed goods has come. */
export const checkSummary: Section<CheckSummary[]> = {
  async load(report) {
    const { rp } = report;
    if (!rp) return undefined;
    const lines = await remcost.get({ rp, type: 'Furniture,Object,Packing', reminvent: 'Y', estAct: 'A' });
    const checks = isYes('SingleCheckOffByDiary')
      ? await checksByEntry(lines.filter(isToCheck), entryOf(report))
      : countChecks(lines);
    return checks.length ? checks : undefined;
  },
  draw: (checks, report) => ({
    reportCheckSummaryDiv: reportChecksTemplate(checks, !isYes('SingleCheckOffByDiary') || !!entryOf(report)),
  }),
};
