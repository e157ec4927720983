import { database, type SaveRow } from '#database/database';
import type { DiaryEntry } from '#database/rows';
import { getSetting, isParameterOn } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { createQueue } from '#values/queue';
import { varcheck } from '#values/varcheck';
import { isAssignedToUser } from '../../diary/assigned';
import { type DiaryPair, diary } from '../../diary/diary';
import { removalTable } from '../../jobs/removalTable';
import { completeDates, formatItemDate } from '../itemDates';
import { jobLineTable } from '../remcostTable';
import { isVoided, NOT_GOING } from '../voided';
import {
  createMaterialRows,
  createUnneededMaterialChange,
  isTakenOrReturned,
  type MaterialLine,
  materialColumns,
  type RebuildOptions,
} from './materialLines';
import { type MaterialTotal, sumMaterials } from './sumMaterials';

/** Only one rebuild of materials runs at a time. Otherwise two rebuilds could both add the same missing material. */
const enqueueRebuild = createQueue();

/** The columns of an inventory item that are needed to calculate its packing materials. */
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

/**
 * Reads the inventory items from which a job's packing materials are calculated. `mode` says which items count: the
 * actual ones ("act"), the estimated ones ("est") or "both".
 */
function readInventoryLines(jobNumber: string, mode: string) {
  const kindOfItems = mode === 'act' ? 'A' : 'E'; // only used if `mode` isn't "both"
  return jobLineTable.get(
    {
      rp: jobNumber,
      type: 'Furniture,Packing',
      reminvent: 'Y',
      autocreate: 'N', // without the calculated materials
      ...(mode !== 'both' && { estAct: kindOfItems }),
    },
    { fields: packingColumns },
  );
}

/**
 * The columns of a job with a day on which it may be packed: the day of packing, or otherwise the day of the uplift.
 * Most have a second column with the ISO date.
 */
const packingDateColumns = [
  ['rdtpacking'],
  ['rdtuplift', 'rdtupliftiso'],
  ['rdtupliftfrom', 'rdtupliftfromiso'],
  ['rdtupliftto', 'rdtuplifttoiso'],
] as const;

/**
 * Returns the day on which a job is packed, in the format in which packing materials store their date. If the job has
 * no day for the packing, this is the day on which the items are collected.
 */
async function readPackingDate(jobNumber: string): Promise<string> {
  const isCurrentJob = jobNumber === current.removal.rnumber;
  const [job] = isCurrentJob
    ? [current.removal]
    : await removalTable.getByRp(jobNumber, { fields: packingDateColumns.flat() });
  // Take the first of these columns that has a date.
  const [text, isoDate] =
    packingDateColumns
      .map(([column, isoColumn]) => [job?.[column], isoColumn && job?.[isoColumn]])
      .find((values) => values.some(Boolean)) ?? [];
  // In a job, the day is always before the month. In its lines, the month may come first.
  const date = isoDate || dates.defToIso(text) || completeDates({ rcdate: text }).rcdateiso;
  // A text that isn't a date, such as "next week", is returned unchanged.
  return date ? formatItemDate(date) : (text ?? '');
}

/** The packing materials that a job needs. */
interface MaterialNeeds {
  totals: readonly MaterialTotal[];
  /** The codes of materials in which only items are packed that stay where they are, or were voided. */
  codesOnlyForUnmovedItems: ReadonlySet<string>;
  options: RebuildOptions;
}

/**
 * Calculates the packing materials that a job needs, such as cartons, from the materials in which its inventory items
 * are packed. `mode` says which items count: the actual ones ("act"), the estimated ones ("est") or "both". Returns
 * undefined if there are none.
 *
 * Items that stay where they are or were voided need no materials. The materials that only such items have are returned
 * as `codesOnlyForUnmovedItems`.
 */
async function readMaterialNeeds(jobNumber: string, mode: string): Promise<MaterialNeeds | undefined> {
  const inventory = await readInventoryLines(jobNumber, mode);
  if (mode !== 'both' && !inventory.length) return undefined;
  const sumTotals = (items: typeof inventory) => sumMaterials(items, mode === 'both');
  const movedItems = inventory.filter((item) => item.rcto !== NOT_GOING && !isVoided(item));
  const totals = sumTotals(movedItems);
  const codesOnlyForUnmovedItems = new Set(sumTotals(inventory).map(({ code }) => code));
  for (const { code } of totals) codesOnlyForUnmovedItems.delete(code);
  // Only send the materials if this device has added or packed an item. Such an item has a price, and items from the
  // server have none. Otherwise several devices would send the same materials.
  const shouldSend = inventory.some(({ rcprice: price }) => price);
  const isActualIncluded = ['act', 'both'].includes(mode);
  return {
    totals,
    codesOnlyForUnmovedItems,
    options: {
      job: jobNumber,
      date: await readPackingDate(jobNumber),
      shouldSend,
      shouldKeepUsedQuantities: !isActualIncluded,
    },
  };
}

/**
 * Updates the list of packing materials of a job, such as cartons, to the quantities that its inventory needs now.
 * `mode` says which items count: the actual ones ("act"), the estimated ones ("est") or "both". All changes are saved
 * in one transaction.
 */
async function rebuildMaterials(jobNumber: string, mode: string): Promise<void> {
  const needs = await readMaterialNeeds(jobNumber, mode);
  if (!needs) return;
  const { totals, codesOnlyForUnmovedItems, options } = needs;
  const materials = await jobLineTable.get({ rp: jobNumber, autocreate: 'Y' }, { fields: materialColumns });
  const linesByCode = new Map(materials.map((line) => [line.inid, line]));
  const neededRows = createMaterialRows(totals, linesByCode, options);

  const neededLines = new Set(totals.map(({ code }) => linesByCode.get(code)));
  const unneededLines = materials.filter((line) => !neededLines.has(line));
  const isUsed = ({ rcact: used }: MaterialLine) => options.shouldKeepUsedQuantities && !!Number(used);
  // Materials that the server has are not deleted. They get the quantity 0, which is sent to the server.
  const isOnServer = ({ rcid: serverKey, rcunique: clientId, inid: code }: MaterialLine) =>
    !!serverKey && (!!clientId || codesOnlyForUnmovedItems.has(code));
  const isKept = (line: MaterialLine) => isTakenOrReturned(line) || isUsed(line) || isOnServer(line);
  const keptRows = unneededLines.filter(isKept).flatMap(createUnneededMaterialChange(options));
  const deletedIds = unneededLines.filter((line) => !isKept(line)).map(({ tableID }) => tableID);
  const deletions = [database.delq('Remcost', { tidList: deletedIds }) ?? []].flat();
  await database.save('Remcost', [...neededRows, ...keptRows], { extraStatements: deletions });
}

/**
 * Returns the packing materials that a job needs as a text. Callers compare the texts from before and after a
 * synchronisation to find out whether the needs have changed.
 */
export async function serializeMaterialNeeds(jobNumber: string): Promise<string> {
  const needs = await readMaterialNeeds(jobNumber, getRecalculationMode());
  return JSON.stringify(needs?.totals.toSorted((a, b) => (a.code < b.code ? -1 : 1)) ?? []);
}

/**
 * Returns the changes of these packing materials of a job after its inventory has changed, so that they have the needed
 * quantities. Doesn't add or delete any materials.
 */
export async function calculateMaterials(
  lines: readonly MaterialLine[],
  jobNumber: string,
): Promise<SaveRow<'Remcost'>[]> {
  const mode = getRecalculationMode();
  const needs = lines.length && mode !== 'none' ? await readMaterialNeeds(jobNumber, mode) : undefined;
  if (!needs) return [];
  const linesByCode = new Map(lines.map((line) => [line.inid, line]));
  // Without totals for other materials, `createMaterialRows` adds none.
  const totals = needs.totals.filter(({ code }) => linesByCode.has(code));
  const neededCodes = new Set(totals.map(({ code }) => code));
  const unneededLines = lines.filter(({ inid: code }) => !neededCodes.has(code));
  return [
    ...createMaterialRows(totals, linesByCode, needs.options),
    ...unneededLines.flatMap(createUnneededMaterialChange(needs.options)),
  ];
}

/**
 * Whether a diary entry is work on a job: an entry in the diary of operations (O) or appointments (A), or an entry that
 * is marked as an appointment or a task.
 */
const isWork = ({ dddiary: diaries, ddisappt: isAppointment, ddistask: isTask }: DiaryEntry): boolean =>
  /[oa]/i.test(diaries) || varcheck.match(isAppointment, 'y') || varcheck.match(isTask, 'y');

/** Returns today's diary entries with work on jobs for the user, each with its job. */
export async function readTodaysAppointments(): Promise<DiaryPair[]> {
  const entriesOfToday = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.workDay() }]);
  return entriesOfToday.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssignedToUser(entry));
}

/**
 * Returns from which inventory items the packing materials of a job are calculated: the estimated ones ("est"), the
 * actual ones ("act"), "both" or "none".
 */
export const getRecalculationMode = (): string =>
  isParameterOn('AutoPacking') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();

/**
 * Recalculates the packing materials from the inventory when a page with materials is shown (`event` is "show").
 *
 * If `isJob` is "true", recalculates those of the current job. If it is "false", recalculates those of all jobs on
 * which the user works today. `mode` says which inventory items count: the estimated ones ("est"), the actual ones
 * ("act"), "both" or "none". The result is always true.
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
