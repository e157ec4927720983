import { database, type SaveRow } from '#database/database';
import type { Diary } from '#database/rows';
import { getSetting, isParameterOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { isAssignedToUser } from '../../diary/assigned';
import { type DiaryPair, diary } from '../../diary/diary';
import { removalTable } from '../../jobs/removalTable';
import { completeDates, formatItemDate } from '../itemDates';
import { remcostTable } from '../remcostTable';
import { isVoided, NOT_GOING } from '../voided';
import {
  createMaterialRows,
  createUnneededRow,
  isTakenOrReturned,
  type MaterialLine,
  materialColumns,
  type RebuildOptions,
} from './materialLines';
import { type MaterialTotal, sumMaterials } from './sumMaterials';

/** Two rebuilds side by side would both find a material missing. */
const inTurn = createQueue();

const packingColumns = [
  'tableID',
  'rctype',
  'inid',
  'rcpacktype',
  'rcpackqty',
  'rcpacktypelist',
  'rcest',
  'rcactuals',
  'rcprice',
  'rcto',
  'rcdesc',
] as const;

/** The inventory lines whose packing counts: the actual ones ("act"), "both", or else the estimated ones. */
function inventoryLines(job: string, mode: string) {
  const estAct = mode === 'act' ? 'A' : 'E';
  return remcostTable.get(
    {
      rp: job,
      type: 'Furniture,Packing',
      reminvent: 'Y',
      autocreate: 'N',
      ...(mode !== 'both' && { estAct }),
    },
    { fields: packingColumns },
  );
}

/** Each with its ISO date, where the job has one. */
const planned = [
  ['rdtpacking'],
  ['rdtuplift', 'rdtupliftiso'],
  ['rdtupliftfrom', 'rdtupliftfromiso'],
  ['rdtupliftto', 'rdtuplifttoiso'],
] as const;

async function packDate(number: string): Promise<string> {
  const isCurrent = number === current.removal.rnumber;
  const [job] = isCurrent ? [current.removal] : await removalTable.getByRp(number, { fields: planned.flat() });
  const [text, iso] =
    planned.map(([day, iso]) => [job?.[day], iso && job?.[iso]]).find((day) => day.some(Boolean)) ?? [];
  // A job writes the day first, whatever its items do. What can't be read stays as it is, for everybody to see.
  const found = iso || dates.defToIso(text) || completeDates({ rcdate: text }).rcdateiso;
  return found ? formatItemDate(found) : (text ?? '');
}

interface Needs {
  totals: readonly MaterialTotal[];
  /** The materials of what is packed but stays, or was voided. */
  staying: ReadonlySet<string>;
  rebuild: RebuildOptions;
}

/** What the inventory of a job takes; nothing where it has none that counts. */
async function needsOf(job: string, mode: string): Promise<Needs | undefined> {
  const inventory = await inventoryLines(job, mode);
  if (mode !== 'both' && !inventory.length) return undefined;
  const totalsOf = (lines: typeof inventory) => sumMaterials(lines, mode === 'both');
  const totals = totalsOf(inventory.filter((line) => line.rcto !== NOT_GOING && !isVoided(line)));
  const staying = new Set(totalsOf(inventory).map(({ code }) => code));
  for (const { code } of totals) staying.delete(code);
  // Goods that come from the office have no price: a line with one was added or packed here.
  const tellsOffice = inventory.some(({ rcprice }) => rcprice);
  const keepsUsed = !['act', 'both'].includes(mode);
  return {
    totals,
    staying,
    rebuild: { job, date: await packDate(job), shouldSend: tellsOffice, shouldKeepUsed: keepsUsed },
  };
}

/** Brings the packing materials of a job in line with its inventory: all of them, or none when it fails. */
async function rebuild(job: string, mode: string): Promise<void> {
  const needs = await needsOf(job, mode);
  if (!needs) return;
  const { totals, staying } = needs;
  const materials = await remcostTable.get({ rp: job, autocreate: 'Y' }, { fields: materialColumns });
  const byCode = new Map(materials.map((line) => [line.inid, line]));
  const rows = createMaterialRows(totals, byCode, needs.rebuild);
  const needed = new Set(totals.map(({ code }) => byCode.get(code)));
  const over = materials.filter((line) => !needed.has(line));
  const isUsed = ({ rcact }: MaterialLine) => needs.rebuild.shouldKeepUsed && !!Number(rcact);
  const isLeft = (line: MaterialLine) =>
    isTakenOrReturned(line) || isUsed(line) || (!!line.rcid && (!!line.rcunique || staying.has(line.inid)));
  const left = over.filter(isLeft);
  const tidList = over.filter((line) => !isLeft(line)).map(({ tableID }) => tableID);
  const also = [database.delq('Remcost', { tidList }) ?? []].flat();
  await database.save('Remcost', [...rows, ...left.flatMap(createUnneededRow(needs.rebuild))], {
    extraStatements: also,
  });
}

/** To be compared: what the inventory of a job takes. */
export async function serializeMaterialNeeds(job: string): Promise<string> {
  const needs = await needsOf(job, recalcMode());
  return JSON.stringify(needs?.totals.toSorted((a, b) => (a.code < b.code ? -1 : 1)) ?? []);
}

/** What these materials of one job are needed for now, where that is something else than they say. */
export async function calculateMaterials(lines: readonly MaterialLine[], job: string): Promise<SaveRow<'Remcost'>[]> {
  const mode = recalcMode();
  const needs = lines.length && mode !== 'none' ? await needsOf(job, mode) : undefined;
  if (!needs) return [];
  const byCode = new Map(lines.map((line) => [line.inid, line]));
  const totals = needs.totals.filter(({ code }) => byCode.has(code));
  const needed = new Set(totals.map(({ code }) => code));
  const others = lines.filter(({ inid }) => !needed.has(inid));
  return [...createMaterialRows(totals, byCode, needs.rebuild), ...others.flatMap(createUnneededRow(needs.rebuild))];
}

const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[oa]/i.test(dddiary) || varcheck.match(ddisappt, 'y') || varcheck.match(ddistask, 'y');

/** What the user has to do on jobs today, each entry with its job. */
export async function readTodaysEntries(): Promise<DiaryPair[]> {
  const pairs = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.workDay() }]);
  return pairs.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssignedToUser(entry));
}

/** Which inventory lines the packing materials follow. */
export const recalcMode = (): string =>
  isParameterOn('AutoPacking') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();

/**
 * When a screen shows materials ("show"), rebuilds them from the inventory: those of the current job, or of every job
 * that the user has today. The mode says which inventory lines count: "est", "act", "both" or "none".
 */
export async function checkRecalc(event: string, mode: string, isJob: string): Promise<true> {
  if (event !== 'show' || mode === 'none') return true;
  const days = isJob === 'false' ? await readTodaysEntries() : [];
  const jobs = isJob === 'true' ? [current.removal.rnumber] : days.map(({ diary }) => diary.rpidnumber);
  await Promise.all([...new Set(jobs)].filter(Boolean).map((job) => inTurn(() => rebuild(job, mode))));
  return true;
}
