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
  /** The number or barcode on the item's tile. */
  labelOf(line: CheckOffItem): string;
  /** Empty unless each diary entry has its own check. */
  diaryEntryResults: readonly DiaryCheckResult[];
  /** According to the warehouse. The keys are made by `artworkKey`. */
  artworkLocations: ReadonlyMap<string, string>;
}

export const tileOrder: readonly SortKey<CheckOffItem>[] = [
  { by: ({ inid, rcno }) => Number.parseInt(checkOffState.isFineArt ? inid : rcno, 10), as: 'number' },
  { by: 'tableID', as: 'number' },
];

export const artworkKey = (type: string, id: string): string => `${type}/${id}`;

async function readItems(): Promise<{ names: string[]; jobItems: CheckOffItem[] }> {
  const jobNumber = current.removal.rnumber;
  if (!jobNumber) return { names: [], jobItems: [] };
  const packedItems = {
    rp: jobNumber,
    estAct: 'A',
    reminvent: 'Y',
    type: ITEM_TYPES,
  };
  // Each item has the names of all checks, unless it was added after them. So one item with names is enough.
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

async function readArtworkLocations(lines: readonly CheckOffItem[]): Promise<CheckOffData['artworkLocations']> {
  const artworkCodes = checkOffState.isFineArt ? lines.flatMap(({ inid: artworkCode }) => artworkCode || []) : [];
  if (!artworkCodes.length) return new Map();
  const artworks = await code.get([
    { name: 'ctype', op: 'in', val: [...new Set(lines.map(({ rctype }) => rctype))] },
    { name: 'ccode', op: 'in', val: artworkCodes },
  ]);
  return new Map(artworks.map(({ ctype, ccode, clocation }) => [artworkKey(ctype, ccode), clocation]));
}

/** The columns of a `DiaryCheckResult`. */
export const resultValues = (result: string, check: Partial<CheckSummary> = {}) => ({
  clcheckedoff: result,
  clchecklocation: check.checkLocation ?? '',
  cldate: current.diary.dddate || dates.toDefault(),
  clddtime: current.diary.ddtime || dates.toLongTime(),
  clcheckby: check.checkBy || current.user.ccode,
  clcheckname: check.checkType ?? '',
});

/** Includes the check of the current diary entry, even if it has no results yet. */
function listEntryChecks(existingResults: readonly DiaryCheckResult[]): Partial<CheckSummary>[] {
  const checks = summarizeAppointmentChecks(existingResults);
  const currentId = currentDiaryEntryId();
  if (!currentId || checks.some(({ checkDiary: entryId }) => entryId === currentId)) return checks;
  const { ddtype: currentType } = current.diary;
  const checkType = appointmentCheckName(currentType, currentId);
  return [...checks, { checkDiary: currentId, checkDiaryType: currentType, checkType }];
}

/**
 * Each item needs a result at each of its diary entries. Results are missing at the current entry when its check
 * begins, and at the entry of a colleague, because their device sends only the results of ticked items.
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

/** New items that the server doesn't know yet are left out, because a result refers to its item by the server's key. */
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

/** Also stores missing results at diary entries, but only while the page is open (`isStillOpen`). */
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
