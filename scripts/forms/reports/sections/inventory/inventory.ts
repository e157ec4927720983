import { countPieces, isFineArtCompany, isFineArtType } from '#core/app/fineArt';
import { markColumns } from '#records/items/checks/checkColumns';
import { remcost } from '#records/items/remcost';
import { isAtVisit } from '#records/items/visits';
import { isVoided } from '#records/items/voided';
import { isYes } from '#session/codes';
import { reportInventorySummaryTemplate } from '#templates/reports/sections/reportInventorySummaryTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, Section } from '../../build/section';
import { claimsOf } from '../checks';
import { arranged, entryOf, grouped } from '../common';
import { inventorySummary } from './counts';
import { type ExtraField, extraFields, type ListedLine, type Listing, listedColumns } from './listedLine';
import { shownChecks, showsChecks } from './marks';

const goods = { type: 'Furniture,Object,Packing,Vehicle', reminvent: 'Y' };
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
    ...checks.map((check) => markColumns(check).off),
  ];
  const all: ListedLine[] = await remcost.get(
    { rp, ...goods, estAct: listedMode(report) },
    { fields: [...new Set([...listedColumns, ...more])] },
  );
  const visit = isFineArt && entryOf(report);
  const lines = all.filter((line) => !visit || isAtVisit(line, visit));
  return varcheck.match(settings.showvoideditems || 'yes', 'yes') ? lines : lines.filter((line) => !isVoided(line));
}

function goingTo(lines: ListedLine[], destination = ''): ListedLine[] {
  const wanted = destination.toLowerCase();
  return ['', 'all'].includes(wanted) ? lines : lines.filter(({ rcto }) => rcto.toLowerCase() === wanted);
}

async function claimedMarks(lines: readonly ListedLine[], visit: string): Promise<Listing['claimed']> {
  const claims = visit ? await claimsOf(lines, visit) : [];
  return new Map(grouped(claims, 'clcustid').map(([riid, own]) => [riid, own.map(({ clcheckedoff }) => clcheckedoff)]));
}

/** The job's goods as estimated or as packed, and their sums. */
export const inventory: Section<Listing> = {
  async load(report) {
    const { rp, job, settings } = report;
    if (settings.inventactest === 'None') return undefined;
    const isFineArt = !!job?.rtype && !!(await isFineArtType(job.rtype));
    const checkTypes = await remcost.getCheckTypes(rp);
    const checks = showsChecks(settings) ? shownChecks(checkTypes, settings.checktype) : undefined;
    const extras = extraFields(settings, checkTypes);
    const all = await readLines(report, isFineArt, extras, checks ?? []);
    const visit = isYes('SingleCheckOffByDiary') && checks ? entryOf(report) : '';
    const lines = isFineArt && isFineArtCompany() ? all : goingTo(all, settings.filterinventorybydestination);
    const hasSummary = !isFineArt && /^y/i.test(settings.addinventorysummary ?? '');
    return {
      groups: arranged(lines, report.arrangement.inventory),
      isActual: listedMode(report) === 'A',
      isFineArt,
      ...countPieces(lines),
      extras,
      checks,
      claimed: await claimedMarks(all, visit),
      summary: hasSummary ? inventorySummary(lines) : undefined,
    };
  },
  draw: (listing, report) => ({
    reportInventoryDiv: reportInventoryTemplate(listing, report),
    reportInventorySummaryDiv: listing.summary && reportInventorySummaryTemplate(listing.summary),
  }),
};
