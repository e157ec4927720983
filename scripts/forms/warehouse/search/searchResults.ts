import { batch } from '@preact/signals-core';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { database } from '#database/database';
import type { ReferenceData } from '#database/rows';
import { getSetting, isSettingApplicable } from '#session/codes';
import { createState } from '#session/current';
import { isSameCode, joinContainers, type WarehouseObject } from '../records/objectRecords';
import { createSearchRequest, SEARCH_OR_MOVE_FAILED, showRequestError } from '../records/objectRequests';
import { readObjects, updateStoredCopies } from '../records/storedObjects';

const NO_RESULTS = { ctype: 'No', cnumber: 'No Items Found', cdesc: 'No items match the current search criteria' };

/** The results belong to `searchedText`. The search field may contain a newer `text`. */
export const searchState = createState({ text: '', searchedText: '', isSearching: false });
export const exactMatches = new DataSource<Partial<WarehouseObject>>();
/** The list below the exact matches, for example with the contents of a container or a location. */
export const listedResults = new DataSource<ReferenceData>({ sort: [{ by: 'cnumber' }] });
export const tickedObjectIds = new ReactiveSet<number>();

const hasSearchedNumber = (row: ReferenceData, text: string): boolean =>
  isSameCode(row.cnumber, text) ||
  (getSetting('SearchObjectsByClientRef').check('yes') && isSameCode(row.cshort, text));

/** An object with the searched number is in both lists, because only the second one has buttons to move and pack it. */
export const splitResults = (
  rows: readonly ReferenceData[],
  text: string,
): [found: ReferenceData[], listed: ReferenceData[]] => [
  rows.filter((row) => hasSearchedNumber(row, text)),
  rows.filter((row) => !hasSearchedNumber(row, text) || isSameCode(row.ctype, 'Object')),
];

/**
 * If a setting allows searches for a part of a number, returns a text such as "Partial:ART". If the given text is too
 * short for such a search, returns the minimum length as a number.
 */
export function barcodeOrMinimumLength(text: string): string | number {
  const rule = isSettingApplicable('BlankLocationSearch') ? getSetting('BlankLocationSearch').value : '';
  const minimumLength = rule === 'Yes' ? 0 : Number.parseInt(rule, 10);
  if (Number.isNaN(minimumLength)) return text;
  return text.length < minimumLength ? minimumLength : `Partial:${text.toUpperCase()}`;
}

/** `oldTicks` are from before the search, and are removed. What the user has ticked since stays ticked. */
async function showResults(
  results: readonly ReferenceData[],
  text: string,
  oldTicks: readonly number[] = [],
): Promise<void> {
  const [objectsWithNumber, objectsForList] = splitResults(results, text);
  const detailedObjects = await joinContainers(objectsWithNumber);
  batch(() => {
    const isNewSearch = text !== searchState.searchedText;
    // If the same search is repeated after a change, the changed object stays selected.
    if (isNewSearch) listedResults.select();
    searchState.searchedText = text;
    tickedObjectIds.set(oldTicks, false);
    tickedObjectIds.retainOnly(results.map(({ tableID }) => tableID));
    exactMatches.set(results.length ? detailedObjects : [NO_RESULTS]);
    listedResults.set(objectsForList);
  });
}

/**
 * The request also sends pending changes of other objects (table "Code"), and the reply then contains these objects as
 * if they were results. In this case, the request is repeated.
 */
async function requestResults(barcode: string): Promise<SyncResult> {
  const pendingChanges = await database.q({
    table: 'Sync',
    conditions: [{ name: 'stable', op: 'eq', val: 'Code' }],
    limit: 1,
  });
  const result = await sync.sendRequest(createSearchRequest(barcode));
  const mayContainOtherObjects = pendingChanges.length && result.outcome === 'done';
  return mayContainOtherObjects ? sync.sendRequest(createSearchRequest(barcode)) : result;
}

async function fetchAndShowResults(barcode: string, text: string, oldTicks: readonly number[]): Promise<void> {
  const result = await requestResults(barcode);
  showRequestError(result, SEARCH_OR_MOVE_FAILED, '');
  if (result.outcome !== 'done') return;
  await showResults(await updateStoredCopies(result.updates.Code), text, oldTicks);
  void sync.finaliseSync();
}

async function search(text: string, oldTicks: readonly number[] = []): Promise<void> {
  if (searchState.isSearching) return;
  searchState.text = text;
  if (!text) return void message.alert('No Search Value Entered', { title: 'Search Cancelled' });
  const barcode = barcodeOrMinimumLength(text);
  if (typeof barcode === 'number')
    return void message.alert('Blank Location Search is disabled. Please enter more than %1 characters.', {
      params: barcode,
    });
  searchState.isSearching = true;
  await fetchAndShowResults(barcode, text, oldTicks).finally(() => {
    searchState.isSearching = false;
  });
}

export const searchObjects = (text = searchState.text): Promise<void> => search(text, tickedObjectIds.keys);

/** The user may have typed another text since the last search. */
export const searchAgain = async (): Promise<void> =>
  searchState.searchedText ? search(searchState.searchedText) : undefined;

/** Only reads the database. If the user has searched for a location, objects that are no longer there disappear. */
export async function refreshResults(): Promise<void> {
  const { searchedText } = searchState;
  const isAtSearchedLocation = ({ clocation: location }: ReferenceData) => isSameCode(location, searchedText);
  const idsAtLocationBefore = new Set(listedResults.rows.filter(isAtSearchedLocation).map(({ tableID }) => tableID));
  const ids = [...exactMatches.rows, ...listedResults.rows].flatMap(({ tableID }) => tableID ?? []);
  const storedObjects = await readObjects([...new Set(ids)]);
  const hasNewSearch = searchedText !== searchState.searchedText;
  if (!storedObjects.length || hasNewSearch) return;
  const wasMovedAway = (object: ReferenceData) =>
    idsAtLocationBefore.has(object.tableID) && !isAtSearchedLocation(object);
  const remainingObjects = storedObjects.filter((object) => !wasMovedAway(object));
  await showResults(remainingObjects, searchedText);
}

export function clearSearch(): void {
  Object.assign(searchState, { text: '', searchedText: '' });
  for (const results of [exactMatches, listedResults, tickedObjectIds]) results.clear();
}
