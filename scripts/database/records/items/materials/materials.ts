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

/*
 * The packing materials of a job, such as cartons, are calculated from its items. The office chooses the mode
 * (`getRecalculationMode`):
 *
 * | Mode        | Estimated quantity (`rcest`)       | Used quantity (`rcact`)                    |
 * | ----------- | ---------------------------------- | ------------------------------------------ |
 * | "est" or "" | the packing of the estimated items | unchanged                                  |
 * | "act"       | the packing of the actual items    | actual items that are materials themselves |
 * | "both"      | the packing of the estimated items | the packing of the actual items            |
 * | "none"      | unchanged                          | unchanged                                  |
 *
 * An item may be a material itself, such as a packed carton. It then counts like packing, except in the mode "act".
 */

/** Two rebuilds at the same time could both add the same missing material. */
const enqueueRebuild = createQueue();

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

function readInventoryLines(jobNumber: string, mode: string) {
  const kindOfItems = mode === 'act' ? 'A' : 'E';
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

/** The first of these days that a job has is its packing date. */
const packingDateColumns = [
  ['rdtpacking'],
  ['rdtuplift', 'rdtupliftiso'],
  ['rdtupliftfrom', 'rdtupliftfromiso'],
  ['rdtupliftto', 'rdtuplifttoiso'],
] as const;

async function readPackingDate(jobNumber: string): Promise<string> {
  const isCurrentJob = jobNumber === current.removal.rnumber;
  const [job] = isCurrentJob
    ? [current.removal]
    : await removalTable.getByRp(jobNumber, { fields: packingDateColumns.flat() });
  const [text, isoDate] =
    packingDateColumns
      .map(([column, isoColumn]) => [job?.[column], isoColumn && job?.[isoColumn]])
      .find((values) => values.some(Boolean)) ?? [];
  // In a job, the day is always before the month. In its lines, the month may come first.
  const date = isoDate || dates.defToIso(text) || completeDates({ rcdate: text }).rcdateiso;
  // The text may not be a date, such as "next week".
  return date ? formatItemDate(date) : (text ?? '');
}

interface MaterialNeeds {
  totals: readonly MaterialTotal[];
  /** Only items that stay where they are, or were voided, are packed in these materials. */
  codesOnlyForUnmovedItems: ReadonlySet<string>;
  options: RebuildOptions;
}

/**
 * Unless the mode is "both", returns undefined if the job has no items that count. Its materials then stay as they are.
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
  // A deletion here isn't sent. So materials that the server has get the quantity 0 instead, unless they have neither a
  // client ID nor any items.
  const isOnServer = ({ rcid: serverKey, rcunique: clientId, inid: code }: MaterialLine) =>
    !!serverKey && (!!clientId || codesOnlyForUnmovedItems.has(code));
  const isKept = (line: MaterialLine) => isTakenOrReturned(line) || isUsed(line) || isOnServer(line);
  const keptRows = unneededLines.filter(isKept).flatMap(createUnneededMaterialChange(options));
  const deletedIds = unneededLines.filter((line) => !isKept(line)).map(({ tableID }) => tableID);
  const deletions = [database.delq('Remcost', { tidList: deletedIds }) ?? []].flat();
  await database.save('Remcost', [...neededRows, ...keptRows], { extraStatements: deletions });
}

/** The text only changes if the job needs other quantities. */
export async function serializeMaterialNeeds(jobNumber: string): Promise<string> {
  const needs = await readMaterialNeeds(jobNumber, getRecalculationMode());
  return JSON.stringify(needs?.totals.toSorted((a, b) => (a.code < b.code ? -1 : 1)) ?? []);
}

/** Returns the changes of these materials, but doesn't save them. Doesn't add or delete any materials. */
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

const isWork = ({ dddiary: diaries, ddisappt: isAppointment, ddistask: isTask }: DiaryEntry): boolean =>
  /[oa]/i.test(diaries) || varcheck.match(isAppointment, 'y') || varcheck.match(isTask, 'y');

export async function readTodaysAppointments(): Promise<DiaryPair[]> {
  const entriesOfToday = await diary.getRemovals([{ name: 'dddateiso', op: 'eq', val: dates.workDay() }]);
  return entriesOfToday.filter(({ diary: entry }) => entry.rpidnumber && isWork(entry) && isAssignedToUser(entry));
}

export const getRecalculationMode = (): string =>
  isParameterOn('AutoPacking') ? 'both' : getSetting('InventoryTypeMaterialRecalc').value.toLowerCase();

/**
 * Does nothing unless `event` is "show". If `isJob` is "true", recalculates the materials of the current job. If it is
 * "false", recalculates those of all jobs on which the user works today.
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
