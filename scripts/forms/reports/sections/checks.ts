import type { Claimentity, Remcost } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { isListedAtAppointment } from '#records/items/appointmentsOfLine';
import {
  type CheckSummary,
  isCheckable,
  summarizeAppointmentChecks,
  summarizeChecks,
} from '#records/items/checks/checkCounts';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { claimentity } from '#records/jobs/claimentity';
import { isSettingOn } from '#session/codes';
import { reportChecksTemplate } from '#templates/reports/sections/reportChecksTemplate';
import type { ReportSection } from '../build/section';
import { reportDiaryEntryId } from './common';

/**
 * Returns the results that these lines got when they were checked off at a diary entry. If `entryId` is empty, the
 * results of all diary entries are returned.
 */
export async function readTicks(
  lines: readonly Pick<Remcost, 'riid' | 'rctype' | 'rcdiary'>[],
  entryId: string,
): Promise<Claimentity[]> {
  const itemIds = lines
    .filter((line) => line.riid && (!entryId || isListedAtAppointment(line, entryId)))
    .map(({ riid: itemId }) => itemId);
  return itemIds.length ? claimentity.get({ custid: itemIds.join(), ...omitBlank({ credid: entryId }) }) : [];
}

/**
 * Summarizes the checks of a company that checks the items at each diary entry separately. The total is the number of
 * items that are listed at the entry. It can't be counted from the ticks, because if a colleague has done the check,
 * this device only gets the items for which they have entered a result.
 */
async function summarizeChecksByEntry(lines: readonly Remcost[], entryId: string): Promise<CheckSummary[]> {
  const ticks = await readTicks(lines, entryId);
  return summarizeAppointmentChecks(ticks).map((check) => {
    const tickedItemIds = ticks
      .filter(({ clcredid }) => clcredid === check.checkDiary)
      .map(({ clcustid: itemId }) => itemId);
    const listedItemIds = lines
      .filter((line) => Number(line.riid) !== 0 && isListedAtAppointment(line, check.checkDiary))
      .map(({ riid: itemId }) => itemId);
    const checkTotal = new Set([...tickedItemIds, ...listedItemIds]).size;
    return { ...check, checkType: check.checkDiaryType, checkTotal };
  });
}

/** The section "Checks": how many of the packed items each check has found, such as "Loading" or "Delivery". */
export const checkSummary: ReportSection<CheckSummary[]> = {
  async load(report) {
    const { rp } = report;
    if (!rp) return undefined;
    // "A" stands for the items as they were packed, in contrast to the estimate.
    const packedItems = await remcost.get({ rp, type: ITEM_TYPES, reminvent: 'Y', estAct: 'A' });
    const checks = isSettingOn('SingleCheckOffByDiary')
      ? await summarizeChecksByEntry(packedItems.filter(isCheckable), reportDiaryEntryId(report))
      : summarizeChecks(packedItems);
    return checks.length ? checks : undefined;
  },
  draw(checks, report) {
    const hasLegend = !isSettingOn('SingleCheckOffByDiary') || !!reportDiaryEntryId(report);
    return { reportCheckSummaryDiv: reportChecksTemplate(checks, hasLegend) };
  },
};
