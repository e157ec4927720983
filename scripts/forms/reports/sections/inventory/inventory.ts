import { columnsOfCheck } from '#records/items/checks/checkColumns';
import { isAtEntry } from '#records/items/entriesOfLine';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { countPieces, isFineArtCompany, isFineArtType } from '#records/jobs/fineArt';
import { isSettingOn } from '#session/codes';
import { reportInventorySummaryTemplate } from '#templates/reports/sections/reportInventorySummaryTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, Section } from '../../build/section';
import { readTicks } from '../checks';
import { groupRows, reportEntryId, sortAndGroupRows } from '../common';
import { hasCheckColumns, selectChecks } from './checkResults';
import { inventorySummary } from './counts';
import { type ExtraField, extraFields, type InventoryListing, type ListedLine, listedColumns } from './listedLine';

const goods = { type: `${ITEM_TYPES},Vehicle`, reminvent: 'Y' };
const listedMode = ({ settings }: Report) => (settings.inventactest === 'Actual' ? 'A' : 'E');

async function readLines(
  report: Report,
  isFineArt: boolean,
  extras: readonly ExtraField[],
  checks: readonly number[],
): Promise<ListedLine[]> {
  const { rp, settings } = report;
  if (!rp) return [];
  const more = [
    ...extras.flatMap(({ column, comments }) => [column, ...comments]),
    ...checks.map((check) => columnsOfCheck(check).result),
  ];
  const all: ListedLine[] = await remcost.get(
    { rp, ...goods, estAct: listedMode(report) },
    { fields: [...new Set([...listedColumns, ...more])] },
  );
  const visit = isFineArt && reportEntryId(report);
  const lines = all.filter((line) => !visit || isAtEntry(line, visit));
  return varcheck.match(settings.showvoideditems || 'yes', 'yes') ? lines : lines.filter((line) => !isVoided(line));
}

function goingTo(lines: ListedLine[], destination = ''): ListedLine[] {
  const wanted = destination.toLowerCase();
  return ['', 'all'].includes(wanted) ? lines : lines.filter(({ rcto }) => rcto.toLowerCase() === wanted);
}

async function claimedMarks(lines: readonly ListedLine[], visit: string): Promise<InventoryListing['entryResults']> {
  const claims = visit ? await readTicks(lines, visit) : [];
  return new Map(
    groupRows(claims, 'clcustid').map(([riid, own]) => [riid, own.map(({ clcheckedoff }) => clcheckedoff)]),
  );
}

/** The job's goods as estimated or as packed, and their sums. */
export const inventory: Section<InventoryListing> = {
  async load(report) {
    const { rp, job, settings } = report;
    if (settings.inventactest === 'None') return undefined;
    const isFineArt = !!job?.rtype && !!(await isFineArtType(job.rtype));
    const checkTypes = await remcost.getCheckTypes(rp);
    const checks = hasCheckColumns(settings) ? selectChecks(checkTypes, settings.checktype) : undefined;
    const extras = extraFields(settings, checkTypes);
    const all = await readLines(report, isFineArt, extras, checks ?? []);
    const visit = isSettingOn('SingleCheckOffByDiary') && checks ? reportEntryId(report) : '';
    const lines = isFineArt && isFineArtCompany() ? all : goingTo(all, settings.filterinventorybydestination);
    const hasSummary = !isFineArt && /^y/i.test(settings.addinventorysummary ?? '');
    return {
      groups: sortAndGroupRows(lines, report.arrangement.inventory),
      isActual: listedMode(report) === 'A',
      isFineArt,
      ...countPieces(lines),
      extras,
      checks,
      entryResults: await claimedMarks(all, visit),
      summary: hasSummary ? inventorySummary(lines) : undefined,
    };
  },
  draw: (listing, report) => ({
    reportInventoryDiv: reportInventoryTemplate(listing, report),
    reportInventorySummaryDiv: listing.summary && reportInventorySummaryTemplate(listing.summary),
  }),
};
