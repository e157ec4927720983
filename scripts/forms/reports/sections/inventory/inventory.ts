import { countPieces, isFineArtCompany, isFineArtType } from '#core/app/fineArt';
import { markColumns } from '#records/items/checks/checkColumns';
import type { CheckSummary } from '#records/items/checks/checkCounts';
import { remcost } from '#records/items/remcost';
import { isAtVisit } from '#records/items/visits';
import { isVoided } from '#records/items/voided';
import { isYes } from '#session/codes';
import { reportInventorySummaryTemplate } from '#templates/reports/sections/reportInventorySummaryTemplate';
import { reportInventoryTemplate } from '#templates/reports/sections/reportInventoryTemplate';
import { varcheck } from '#values/varcheck';
import type { Report, Section } from '../../build/section';
import { isNamed } from '../../build/settings';
import { checkSummary, claimsOf } from '../checks';
import { arranged, entryOf, grouped } from '../common';
import { inventorySummary } from './counts';
import { type ExtraField, extraFields, type ListedLine, listedColumns } from './listedLine';
import type { Listing } from './listing';
import { openIn, shownChecks, showsChecks } from './marks';

const goods = { type: 'Furniture,Object,Packing,Vehicle', reminvent: 'Y' };
const listedMode = ({ settings }: Report) => (settings.inventactest === 'Actual' ? 'A' : 'E');

/** The check that is at work says what a delivery has brought. */
const deliveryCheck = async (report: Report): Promise<CheckSummary | undefined> =>
  isNamed(report.settings, 'DeliveryReceipt') ? (await checkSummary.load(report))?.at(-1) : undefined;

/** Whether the crew has left some of the goods without a word. */
const hasOpen = ({ checkTotal, ...told }: CheckSummary): boolean =>
  told.checkYes + told.checkMissing + told.checkNotDelivered + told.checkNotCollected !== checkTotal;

/** What somebody has to know before he signs for these goods. */
async function doubtOf(report: Report, isListed: boolean, check?: CheckSummary): Promise<string | undefined> {
  const { rp } = report;
  if (isListed) return check && hasOpen(check) ? 'Some pieces on this paper are not checked off.' : undefined;
  const isActual = listedMode(report) === 'A';
  const others = { rp, ...goods, estAct: isActual ? 'E' : 'A' };
  if (!rp || !(await remcost.get(others, { fields: ['tableID'], limit: 1 })).length) return undefined;
  return isActual
    ? 'There are no goods on this paper: they are estimated, and none is packed yet.'
    : 'There are no goods on this paper: they stand in the "Actual" inventory.';
}

async function readLines(
  report: Report,
  isFineArt: boolean,
  extras: readonly ExtraField[],
  checks: readonly number[],
): Promise<ListedLine[]> {
  const { rp, settings } = report;
  if (!rp) return [];
  const more = [...extras.map(({ column }) => column), ...checks.map((check) => markColumns(check).off)];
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
    const last = await deliveryCheck(report);
    const all = await readLines(report, isFineArt, extras, [...(checks ?? []), ...(last ? [last.checkIndex] : [])]);
    const visit = isYes('SingleCheckOffByDiary') && (checks || last) ? last?.checkDiary || entryOf(report) : '';
    const claimed = await claimedMarks(all, visit);
    const open = new Set(last && openIn(all, last, claimed));
    const lines = isFineArt && isFineArtCompany() ? all : goingTo(all, settings.filterinventorybydestination);
    const listed = lines.filter((line) => !open.has(line));
    const hasSummary = !isFineArt && /^y/i.test(settings.addinventorysummary ?? '');
    return {
      groups: arranged(listed, report.arrangement.inventory),
      open: lines.filter((line) => open.has(line)),
      isActual: listedMode(report) === 'A',
      doubt: await doubtOf(report, !!all.length, last),
      isFineArt,
      ...countPieces(lines),
      extras,
      checks,
      claimed,
      summary: hasSummary ? inventorySummary(listed) : undefined,
    };
  },
  doubt: (listing) => listing?.doubt,
  draw: (listing, report) => ({
    reportInventoryDiv: reportInventoryTemplate(listing, report),
    reportInventorySummaryDiv: listing.summary && reportInventorySummaryTemplate(listing.summary),
  }),
};
