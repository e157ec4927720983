import { isListedAtAppointment } from '#records/items/appointmentsOfLine';
import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { countPieces, isFineArtCompany, isFineArtType } from '#records/jobs/fineArt';
import { isSettingOn } from '#session/codes';
import { reportInventorySummaryTemplate } from '#templates/reports/sections/reportInventorySummaryTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, ReportSection } from '../../build/section';
import { readTicks } from '../checks';
import { groupRows, reportDiaryEntryId, sortAndGroupRows } from '../common';
import { hasCheckColumns, selectCheckNumbers } from './checkResults';
import { inventorySummary } from './counts';
import { type ExtraField, extraFields, type InventoryListing, type ListedLine, listedColumns } from './listedLine';

const inventoryFilter = { type: `${ITEM_TYPES},Vehicle`, reminvent: 'Y' };

/** Returns "A" if the report lists the items as they were packed (actual), or "E" if it lists the estimate. */
const listedMode = ({ settings }: Report) => (settings.inventactest === 'Actual' ? 'A' : 'E');

/**
 * Reads the items that a report lists, with only those columns that it prints. A fine art job lists the items of the
 * report's diary entry only. The parameter "showvoideditems" can leave out voided items.
 */
async function readListedLines(
  report: Report,
  isFineArt: boolean,
  extras: readonly ExtraField[],
  checks: readonly number[],
): Promise<ListedLine[]> {
  const { rp, settings } = report;
  if (!rp) return [];
  const extraColumns = extras.flatMap(({ column, comments }) => [column, ...comments]);
  const resultColumns = checks.map((check) => columnsOfCheck(check).result);
  const allLines: ListedLine[] = await remcost.get(
    { rp, ...inventoryFilter, estAct: listedMode(report) },
    { fields: [...new Set([...listedColumns, ...extraColumns, ...resultColumns])] },
  );
  const entryId = isFineArt && reportDiaryEntryId(report);
  const lines = entryId ? allLines.filter((line) => isListedAtAppointment(line, entryId)) : allLines;
  const showsVoidedItems = varcheck.match(settings.showvoideditems || 'yes', 'yes');
  return showsVoidedItems ? lines : lines.filter((line) => !isVoided(line));
}

/** Returns the items that go to this destination. With an empty text or "All", returns all items. */
function filterByDestination(lines: ListedLine[], destination = ''): ListedLine[] {
  const name = destination.toLowerCase();
  return ['', 'all'].includes(name) ? lines : lines.filter(({ rcto }) => rcto.toLowerCase() === name);
}

/** Returns the results that the items got at a diary entry, by the office's id of the item. */
async function readEntryResults(
  lines: readonly ListedLine[],
  entryId: string,
): Promise<InventoryListing['entryResults']> {
  const ticks = entryId ? await readTicks(lines, entryId) : [];
  return new Map(
    groupRows(ticks, 'clcustid').map(([itemId, ticksOfItem]) => [
      itemId,
      ticksOfItem.map(({ clcheckedoff: result }) => result),
    ]),
  );
}

/** The sections "Inventory" and "Inventory Summary": the items of the job as estimated or as packed, and their sums. */
export const inventory: ReportSection<InventoryListing> = {
  async load(report) {
    const { rp, job, settings } = report;
    if (settings.inventactest === 'None') return undefined;
    const isFineArt = !!job?.rtype && !!(await isFineArtType(job.rtype));
    const checkNames = await remcost.getCheckTypes(rp);
    const checks = hasCheckColumns(settings) ? selectCheckNumbers(checkNames, settings.checktype) : undefined;
    const extras = extraFields(settings, checkNames);
    const allLines = await readListedLines(report, isFineArt, extras, checks ?? []);
    const lines =
      isFineArt && isFineArtCompany() ? allLines : filterByDestination(allLines, settings.filterinventorybydestination);
    // With this setting, each diary entry has results of its own.
    const checkedEntryId = isSettingOn('SingleCheckOffByDiary') && checks ? reportDiaryEntryId(report) : '';
    const hasSummary = !isFineArt && /^y/i.test(settings.addinventorysummary ?? '');
    return {
      groups: sortAndGroupRows(lines, report.listOrders.inventory),
      isActual: listedMode(report) === 'A',
      isFineArt,
      ...countPieces(lines),
      extras,
      checkNumbers: checks,
      entryResults: await readEntryResults(allLines, checkedEntryId),
      summary: hasSummary ? inventorySummary(lines) : undefined,
    };
  },
  draw: (listing, report) => ({
    reportInventoryDiv: reportInventoryTemplate(listing, report),
    reportInventorySummaryDiv: listing.summary && reportInventorySummaryTemplate(listing.summary),
  }),
};
