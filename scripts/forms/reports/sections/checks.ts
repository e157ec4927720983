/*
 * Summarizes the inventory checks of a job for a report. Depending on the setting
 * "SingleCheckOffByDiary", the counts come from the check results of each diary entry or directly
 * from the packed items. `load` and `draw` both read this setting, since it decides the counting
 * as well as the legend.
 */
import type { DiaryCheckResult, JobLine } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { isListedAtEntry } from '#records/items/appointmentsOfLine';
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

/** If `entryId` is empty, returns the results of all diary entries. */
export async function readCheckResults(
  items: readonly Pick<JobLine, 'riid' | 'rctype' | 'rcdiary'>[],
  entryId: string,
): Promise<DiaryCheckResult[]> {
  const listedItems = entryId ? items.filter((item) => isListedAtEntry(item, entryId)) : items;
  // Results refer to an item by the server's key, which a new item doesn't have yet.
  const itemIds = listedItems.flatMap(({ riid: serverKey }) => serverKey || []);
  // Without any key there is nothing to ask for. A blank `entryId` is left out of the query, so
  // that it doesn't limit the results to one entry.
  return itemIds.length ? claimentity.get({ custid: itemIds.join(), ...omitBlank({ credid: entryId }) }) : [];
}

/**
 * The total also counts the items without a result. If a colleague has done the check, the results don't contain these
 * items, so they are taken from the inventory.
 */
async function summarizeChecksByEntry(items: readonly JobLine[], onlyEntryId: string): Promise<CheckSummary[]> {
  const results = await readCheckResults(items, onlyEntryId);
  return summarizeAppointmentChecks(results).map((check) => {
    const { checkDiary: entryId, checkDiaryType: entryType } = check;
    const idsOfItemsWithResult = results
      .filter(({ clcredid: entryIdOfResult }) => entryIdOfResult === entryId)
      .map(({ clcustid: itemId }) => itemId);
    // Items without a server key are left out. Otherwise, all of them together would add a single
    // blank id to the set.
    const idsOfListedItems = items
      .filter((item) => isListedAtEntry(item, entryId))
      .map(({ riid: itemId }) => itemId)
      .filter((itemId) => Number(itemId) !== 0);
    // An item with a result that is also listed counts once: results for 1 and 2 and listed items
    // 2 and 3 give a total of 3.
    const total = new Set([...idsOfItemsWithResult, ...idsOfListedItems]).size;
    return { ...check, checkType: entryType, checkTotal: total };
  });
}

export const checkSummary: ReportSection<CheckSummary[]> = {
  async load(report) {
    const { rp: jobNumber } = report;
    if (!jobNumber) return undefined;
    const packedItems = await remcost.get({
      rp: jobNumber,
      type: ITEM_TYPES,
      reminvent: 'Y',
      estAct: 'A',
    });
    const hasCheckPerDiaryEntry = isSettingOn('SingleCheckOffByDiary');
    const checks = hasCheckPerDiaryEntry
      ? await summarizeChecksByEntry(packedItems.filter(isCheckable), reportDiaryEntryId(report))
      : summarizeChecks(packedItems);
    return checks.length ? checks : undefined;
  },
  draw(checks, report) {
    const hasCheckPerDiaryEntry = isSettingOn('SingleCheckOffByDiary');
    // The legend is only left out if checks are counted per diary entry and the report has no
    // entry.
    const hasLegend = !hasCheckPerDiaryEntry || !!reportDiaryEntryId(report);
    return { reportCheckSummaryDiv: reportChecksTemplate(checks, hasLegend) };
  },
};
