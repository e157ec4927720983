import { comparatorFor, type SortKey } from '#core/view/lists/sorting';
import type { DiaryCheckResult } from '#database/rows';
import { omitBlank } from '#records/base/filter';
import { code } from '#records/codes/code';
import { isListedAtEntry } from '#records/items/appointmentsOfLine';
import {
  appointmentCheckName,
  type CheckSummary,
  isCheckable,
  namesOfChecks,
  summarizeAppointmentChecks,
} from '#records/items/checks/checkCounts';
import { ITEM_TYPES } from '#records/items/itemTypes';
import { createLabelLookup } from '#records/items/labels';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { claimentity } from '#records/jobs/claimentity';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { type CheckOffItem, checkOffColumns } from './line';
import { checkOffSettings, checkOffState, currentDiaryEntryId, shownDiaryEntryId } from './screen';

export interface CheckOffData {
  items: readonly CheckOffItem[];
  /** Returns the number or barcode that the tile of an item shows. Ticks don't change it. */
  labelOf(line: CheckOffItem): string;
  /** The result of each item at each diary entry, if each diary entry has its own check. */
  diaryEntryResults: readonly DiaryCheckResult[];
  /** The locations of the works of art according to the warehouse. The keys are made by `artworkKey`. */
  artworkLocations: ReadonlyMap<string, string>;
}

/** The order of the tiles. The counts read the items in the same order. */
export const tileOrder: readonly SortKey<CheckOffItem>[] = [
  { by: ({ inid, rcno }) => Number.parseInt(checkOffState.isFineArt ? inid : rcno, 10), as: 'number' },
  { by: 'tableID', as: 'number' },
];

export const artworkKey = (type: string, id: string): string => `${type}/${id}`;

/**
 * Reads the packed items of the current job, and the names of the job's inventory checks, such as "Loading". If the
 * page was opened for a diary entry, returns only the items of this entry.
 */
async function readItems(): Promise<{ names: string[]; jobItems: CheckOffItem[] }> {
  const jobNumber = current.removal.rnumber;
  if (!jobNumber) return { names: [], jobItems: [] };
  const packedItems = {
    rp: jobNumber,
    estAct: 'A',
    reminvent: 'Y',
    type: ITEM_TYPES,
  };
  // Each item stores the names of all checks, so it is enough to read one item that has them.
  const checkNameConditions = [
    { name: 'rcmarktypeall', op: 'neq' },
    { name: 'rcdesc', op: 'neq', val: VOIDED },
  ] as const;
  const itemWithNames = await remcost.get(
    { ...packedItems, conditions: checkNameConditions },
    { fields: ['tableID', 'rcmarktypeall'], limit: 1 },
  );
  const names = namesOfChecks(itemWithNames);
  const entryId = shownDiaryEntryId();
  // The items are sorted here, because sorting in the database would read each row twice.
  const allItems = await remcost.get({ ...packedItems, noSort: true }, { fields: checkOffColumns(names.length) });
  const shownItems = allItems
    .filter((item) => !entryId || isListedAtEntry(item, entryId))
    .sort(comparatorFor(tileOrder));
  return { names, jobItems: checkOffState.isFineArt ? shownItems : shownItems.filter(isCheckable) };
}

/** Reads where the works of art of a job are in the warehouse. Other jobs have no works of art. */
async function readArtworkLocations(lines: readonly CheckOffItem[]): Promise<CheckOffData['artworkLocations']> {
  const artworkCodes = checkOffState.isFineArt ? lines.flatMap(({ inid: artworkCode }) => artworkCode || []) : [];
  if (!artworkCodes.length) return new Map();
  const artworks = await code.get([
    { name: 'ctype', op: 'in', val: [...new Set(lines.map(({ rctype }) => rctype))] },
    { name: 'ccode', op: 'in', val: artworkCodes },
  ]);
  return new Map(artworks.map(({ ctype, ccode, clocation }) => [artworkKey(ctype, ccode), clocation]));
}

/**
 * Returns the values to store for the result of an item in the inventory check of a diary entry: the result, the
 * person, the time and the location. `result` is "Y" for a found item, "N" for an item that isn't found yet, or the
 * letter of a problem, such as "M" for missing. The columns belong to the table `Claimentity`, which has check results
 * and no claims.
 */
export const resultValues = (result: string, check: Partial<CheckSummary> = {}) => ({
  clcheckedoff: result,
  clchecklocation: check.checkLocation ?? '',
  cldate: current.diary.dddate || dates.toDefault(),
  clddtime: current.diary.ddtime || dates.toLongTime(),
  clcheckby: check.checkBy || current.user.ccode,
  clcheckname: check.checkType ?? '',
});

/** Returns the inventory checks with results, and the check of the current diary entry, even if it has none yet. */
function listEntryChecks(existingResults: readonly DiaryCheckResult[]): Partial<CheckSummary>[] {
  const checks = summarizeAppointmentChecks(existingResults);
  const currentId = currentDiaryEntryId();
  if (!currentId || checks.some(({ checkDiary: entryId }) => entryId === currentId)) return checks;
  const { ddtype: currentType } = current.diary;
  const checkType = appointmentCheckName(currentType, currentId);
  return [...checks, { checkDiary: currentId, checkDiaryType: currentType, checkType }];
}

/**
 * If each diary entry has its own inventory check, each item needs a result at each of its entries (`clcredid`).
 * Returns the missing results as "N" (not found yet). Results are missing at the current entry when its check begins,
 * and at the entry of a colleague, because their device sends only the results of ticked items.
 */
function createMissingResults(
  items: readonly CheckOffItem[],
  existingResults: readonly DiaryCheckResult[],
): Partial<DiaryCheckResult>[] {
  const existingKeys = new Set(
    existingResults.map(({ clcustid: itemId, clcredid: entryId }) => `${itemId}/${entryId}`),
  );
  return listEntryChecks(existingResults).flatMap((check) => {
    const { checkDiary: entryId = '', checkDiaryType: entryType, checkDate, checkTime } = check;
    const isCurrentEntry = entryId === currentDiaryEntryId();
    const sharedValues = {
      ...resultValues('N', check),
      ...(!isCurrentEntry && { cldate: checkDate, clddtime: checkTime }),
      clcredid: entryId,
      cltype: entryType,
      rpidnumber: current.removal.rnumber,
    };
    const hasResult = ({ riid: itemId }: CheckOffItem) => existingKeys.has(`${itemId}/${entryId}`);
    return items
      .filter((item) => !hasResult(item) && isListedAtEntry(item, entryId))
      .map(({ riid: itemId, inid: itemCode }) => ({
        ...sharedValues,
        clcustid: itemId,
        clclaimid: itemCode,
        clcompositeid: itemId + entryId,
      }));
  });
}

/**
 * Reads the result of each item at each diary entry, if each diary entry has its own inventory check. Missing results
 * are added first. New items that the server doesn't know yet are left out, because a result refers to its item by the
 * server's key.
 */
async function readEntryResults(
  allItems: readonly CheckOffItem[],
  isStillOpen: () => boolean,
): Promise<DiaryCheckResult[]> {
  const items = allItems.filter((item) => {
    const isKnownToServer = Number(item.riid) !== 0;
    return isKnownToServer && isCheckable(item);
  });
  if (!checkOffSettings.hasCheckPerDiaryEntry() || !items.length) return [];
  const itemIds = items.map(({ riid }) => riid).join(',');
  const filter = { custid: itemIds, ...omitBlank({ credid: shownDiaryEntryId() }) };
  const existingResults = await claimentity.get(filter);
  const missingResults = isStillOpen() ? createMissingResults(items, existingResults) : [];
  if (!missingResults.length) return existingResults;
  await claimentity.saveUnchecked(missingResults);
  return claimentity.get(filter);
}

/**
 * Reads everything that the check-off page can show, regardless of the filters that the user has selected.
 * `readEntryResults` also stores missing results, but only while the page is open (`isStillOpen`).
 */
export async function readCheckOffData(isStillOpen: () => boolean): Promise<CheckOffData & { names: string[] }> {
  const { names, jobItems } = await readItems();
  return {
    names,
    items: jobItems,
    labelOf: createLabelLookup(jobItems),
    artworkLocations: await readArtworkLocations(jobItems),
    diaryEntryResults: await readEntryResults(jobItems, isStillOpen),
  };
}
