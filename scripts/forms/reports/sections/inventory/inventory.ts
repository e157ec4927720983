import { isListedAtEntry } from '#records/items/appointmentsOfLine';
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
import { readCheckResults } from '../checks';
import { groupRows, reportDiaryEntryId, sortAndGroupRows } from '../common';
import { hasCheckColumns, selectCheckNumbers } from './checkResults';
import { inventorySummary } from './counts';
import { type ExtraField, type InventoryListing, type ListedItem, listedColumns, parseExtraFields } from './listedItem';

const inventoryFilter = { type: `${ITEM_TYPES},Vehicle`, reminvent: 'Y' };

const listsActualItems = ({ settings }: Report): boolean => settings.inventactest === 'Actual';

interface ListingOptions {
  isFineArt: boolean;
  printedFields: readonly ExtraField[];
  checkNumbers: readonly number[];
}

async function readListedItems(
  report: Report,
  { isFineArt, printedFields, checkNumbers }: ListingOptions,
): Promise<ListedItem[]> {
  const { rp: jobNumber, settings } = report;
  if (!jobNumber) return [];
  const extraColumns = printedFields.flatMap(({ column, comments }) => [column, ...comments]);
  const resultColumns = checkNumbers.map((checkNumber) => columnsOfCheck(checkNumber).result);
  const allItems: ListedItem[] = await remcost.get(
    { rp: jobNumber, ...inventoryFilter, estAct: listsActualItems(report) ? 'A' : 'E' },
    { fields: [...new Set([...listedColumns, ...extraColumns, ...resultColumns])] },
  );
  const onlyEntryId = isFineArt && reportDiaryEntryId(report);
  const items = onlyEntryId ? allItems.filter((item) => isListedAtEntry(item, onlyEntryId)) : allItems;
  const showsVoidedItems = varcheck.match(settings.showvoideditems || 'yes', 'yes');
  return showsVoidedItems ? items : items.filter((item) => !isVoided(item));
}

function filterByDestination(items: ListedItem[], destination = ''): ListedItem[] {
  const name = destination.toLowerCase();
  const isAny = ['', 'all'].includes(name);
  return isAny ? items : items.filter(({ rcto: itemDestination }) => itemDestination.toLowerCase() === name);
}

async function readEntryResults(
  items: readonly ListedItem[],
  entryId: string,
): Promise<InventoryListing['entryResults']> {
  const ticks = entryId ? await readCheckResults(items, entryId) : [];
  const ticksByItem = groupRows(ticks, 'clcustid');
  return new Map(
    ticksByItem.map(([itemId, ticksOfItem]) => [itemId, ticksOfItem.map(({ clcheckedoff: result }) => result)]),
  );
}

export const inventory: ReportSection<InventoryListing> = {
  async load(report) {
    const { rp: jobNumber, job, settings } = report;
    if (settings.inventactest === 'None') return undefined;
    const isFineArt = !!job?.rtype && !!(await isFineArtType(job.rtype));
    const joinedCheckNames = await remcost.getCheckTypes(jobNumber);
    const checkNumbers = hasCheckColumns(settings)
      ? selectCheckNumbers(joinedCheckNames, settings.checktype)
      : undefined;
    const printedFields = parseExtraFields(settings, joinedCheckNames);
    const allItems = await readListedItems(report, { isFineArt, printedFields, checkNumbers: checkNumbers ?? [] });
    const hasDestinationFilter = !(isFineArt && isFineArtCompany());
    const items = hasDestinationFilter
      ? filterByDestination(allItems, settings.filterinventorybydestination)
      : allItems;
    const hasCheckPerDiaryEntry = isSettingOn('SingleCheckOffByDiary');
    const checkedEntryId = hasCheckPerDiaryEntry && checkNumbers ? reportDiaryEntryId(report) : '';
    const hasSummary = !isFineArt && /^y/i.test(settings.addinventorysummary ?? '');
    return {
      groups: sortAndGroupRows(items, report.listArrangements.inventory),
      isActual: listsActualItems(report),
      isFineArt,
      ...countPieces(items),
      extraFields: printedFields,
      checkNumbers,
      entryResults: await readEntryResults(allItems, checkedEntryId),
      summary: hasSummary ? inventorySummary(items) : undefined,
    };
  },
  draw: (listing, report) => ({
    reportInventoryDiv: reportInventoryTemplate(listing, report),
    reportInventorySummaryDiv: listing.summary && reportInventorySummaryTemplate(listing.summary),
  }),
};
