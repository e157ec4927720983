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

/** Materials are rebuilt one job after the other. Otherwise two rebuilds would both add the same missing material. */
const enqueueRebuild = createQueue();

/** The columns of an inventory line that are needed to calculate its packing materials. */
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

/** Reads the inventory lines whose packing counts: the actual ones ("act"), the estimated ones ("est") or "both". */
function readInventoryLines(jobNumber: string, mode: string) {
  const estAct = mode === 'act' ? 'A' : 'E';
  return remcostTable.get(
    {
      rp: jobNumber,
      type: 'Furniture,Packing',
      reminvent: 'Y',
      autocreate: 'N',
      ...(mode !== 'both' && { estAct }),
    },
    { fields: packingColumns },
  );
}

/**
 * The columns of a job with the days on which it may be packed, each with the column for the ISO date, if there is one.
 */
const packingDateColumns = [
  ['rdtpacking'],
  ['rdtuplift', 'rdtupliftiso'],
  ['rdtupliftfrom', 'rdtupliftfromiso'],
  ['rdtupliftto', 'rdtuplifttoiso'],
] as const;

/** Returns the first of these days that is entered, as the column `rcdate` of a material stores it. */
async function readPackingDate(jobNumber: string): Promise<string> {
  const isCurrentJob = jobNumber === current.removal.rnumber;
  const [job] = isCurrentJob
    ? [current.removal]
    : await removalTable.getByRp(jobNumber, { fields: packingDateColumns.flat() });
  const [text, isoDate] =
    packingDateColumns
      .map(([column, isoColumn]) => [job?.[column], isoColumn && job?.[isoColumn]])
      .find((values) => values.some(Boolean)) ?? [];
  // A job always has the day before the month, whatever format its lines use.
  const date = isoDate || dates.defToIso(text) || completeDates({ rcdate: text }).rcdateiso;
  // A text that is no date, such as "next week", stays as it is.
  return date ? formatItemDate(date) : (text ?? '');
}

/** The packing materials that a job needs. */
interface MaterialNeeds {
  totals: readonly MaterialTotal[];
  /** The codes of materials in which only items are packed that stay where they are, or were voided. */
  unmovedCodes: ReadonlySet<string>;
  options: RebuildOptions;
}

/**
 * Calculates the packing materials that a job needs, from how its items are packed. Returns undefined if the job has no
 * inventory lines that count.
 */
async function readMaterialNeeds(jobNumber: string, mode: string): Promise<MaterialNeeds | undefined> {
  const inventory = await readInventoryLines(jobNumber, mode);
  if (mode !== 'both' && !inventory.length) return undefined;
  const sumTotals = (lines: typeof inventory) => sumMaterials(lines, mode === 'both');
  const totals = sumTotals(inventory.filter((line) => line.rcto !== NOT_GOING && !isVoided(line)));
  const unmovedCodes = new Set(sumTotals(inventory).map(({ code }) => code));
  for (const { code } of totals) unmovedCodes.delete(code);
  // Only items that were added or packed on this device have a price. Those from the office have none.
  const shouldSend = inventory.some(({ rcprice }) => rcprice);
  const shouldKeepUsed = !['act', 'both'].includes(mode);
  return {
    totals,
    unmovedCodes,
    options: {
      job: jobNumber,
      date: await readPackingDate(jobNumber),
      shouldSend,
      shouldKeepUsedQuantities: shouldKeepUsed,
    },
  };
}

/** Updates the packing materials of a job to what its inventory needs. If saving fails, none of them is changed. */
async function rebuildMaterials(jobNumber: string, mode: string): Promise<void> {
  const needs = await readMaterialNeeds(jobNumber, mode);
  if (!needs) return;
  const { totals, unmovedCodes, options } = needs;
  const materials = await remcostTable.get({ rp: jobNumber, autocreate: 'Y' }, { fields: materialColumns });
  const linesByCode = new Map(materials.map((line) => [line.inid, line]));
  const neededRows = createMaterialRows(totals, linesByCode, options);

  const neededLines = new Set(totals.map(({ code }) => linesByCode.get(code)));
  const unneededLines = materials.filter((line) => !neededLines.has(line));
  const isUsed = ({ rcact }: MaterialLine) => options.shouldKeepUsedQuantities && !!Number(rcact);
  // The office has to be told that it needs no more of these materials, so their lines stay, with the quantity 0.
  const isKnownInOffice = ({ rcid, rcunique, inid }: MaterialLine) => !!rcid && (!!rcunique || unmovedCodes.has(inid));
  const isKept = (line: MaterialLine) => isTakenOrReturned(line) || isUsed(line) || isKnownInOffice(line);
  const keptRows = unneededLines.filter(isKept).flatMap(createUnneededRow(options));
  const deletedIds = unneededLines.filter((line) => !isKept(line)).map(({ tableID }) => tableID);
  const deletions = [database.delq('Remcost', { tidList: deletedIds }) ?? []].flat();
  await database.save('Remcost', [...neededRows, ...keptRows], { extraStatements: deletions });
}

/** Returns what materials a job needs, as a text that can be compared with a later one. */
export async function serializeMaterialNeeds(jobNumber: string): Promise<string> {
  const needs = await readMaterialNeeds(jobNumber, getRecalculationMode());
  return JSON.stringify(needs?.totals.toSorted((a, b) => (a.code < b.code ? -1 : 1)) ?? []);
}

/** Returns the changes for these materials of a job if its inventory now needs other quantities. */
export async function calculateMaterials(
  lines: readonly MaterialLine[],
  jobNumber: string,
): Promise<SaveRow<'Remcost'>[]> {
  const mode = getRecalculationMode();
  const needs = lines.length && mode !== 'none' ? await readMaterialNeeds(jobNumber, mode) : undefined;
  if (!needs) return [];
  const linesByCode = new Map(lines.map((line) => [line.inid, line]));
  const totals = needs.totals.filter(({ code }) => linesByCode.has(code));
  const neededCodes = new Set(totals.map(({ code }) => code));
  const unneededLines = lines.filter(({ inid }) => !neededCodes.has(inid));
  return [
    ...createMaterialRows(totals, linesByCode, needs.options),
    ...unneededLines.flatMap(createUnneededRow(needs.options)),
  ];
}

/**
 * Whether a diary entry is work on a job: in the diary of operations (O) or appointments (A), or marked as an
 * appointment or a task.
 */
const isWork = ({ dddiary, ddisappt, ddistask }: Diary): boolean =>
  /[oa]/i.test(dddiary) || varcheck.match(ddisappt, 'y') || varcheck.match(ddistask, 'y');

/** Returns the diary entries with the user's work on jobs today, each with its job. */
export async function readTodaysAppointments(): Promise<DiaryPair[]> {
  const pairs = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.workDay() }]);
  return pairs.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssignedToUser(entry));
}

/** Returns which inventory lines the packing materials are calculated from: "est", "act", "both" or "none". */
export const getRecalculationMode = (): string =>
  isParameterOn('AutoPacking') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();

/**
 * Recalculates the packing materials from the inventory when a page with materials is shown (`event` is "show"). If
 * `isJob` is "true", this is done for the current job, and if it is "false", for every job on which the user works
 * today. `mode` says which inventory lines count: "est", "act", "both" or "none".
 */
export async function checkRecalc(event: string, mode: string, isJob: string): Promise<true> {
  if (event !== 'show' || mode === 'none') return true;
  const todaysEntries = isJob === 'false' ? await readTodaysAppointments() : [];
  const jobNumbers =
    isJob === 'true' ? [current.removal.rnumber] : todaysEntries.map(({ diary: entry }) => entry.rpidnumber);
  await Promise.all(
    [...new Set(jobNumbers)]
      .filter(Boolean)
      .map((jobNumber) => enqueueRebuild(() => rebuildMaterials(jobNumber, mode))),
  );
  return true;
}
