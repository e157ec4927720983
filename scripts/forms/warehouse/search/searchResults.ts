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

/**
 * `text` is the text in the search field. `searchedText` is the text of the last search, to which the results belong.
 */
export const searchState = createState({ text: '', searchedText: '', isSearching: false });
/** The objects or locations that have the searched number. They are shown with all details. */
export const exactMatches = new DataSource<Partial<WarehouseObject>>();
/** The list below: everything else that was found, such as the contents of a container or a location. */
export const listedResults = new DataSource<ReferenceData>({ sort: [{ by: 'cnumber' }] });
export const tickedObjectIds = new ReactiveSet<number>();

/** Whether an object has the searched number. The office can allow searches by the client's own reference, too. */
const hasSearchedNumber = (row: ReferenceData, text: string): boolean =>
  isSameCode(row.cnumber, text) ||
  (getSetting('SearchObjectsByClientRef').check('yes') && isSameCode(row.cshort, text));

/**
 * Returns the rows that have the searched number, and the rows for the list below them. An object with the searched
 * number is in both, because only the list has buttons to move and pack it.
 */
export const splitResults = (
  rows: readonly ReferenceData[],
  text: string,
): [found: ReferenceData[], listed: ReferenceData[]] => [
  rows.filter((row) => hasSearchedNumber(row, text)),
  rows.filter((row) => !hasSearchedNumber(row, text) || isSameCode(row.ctype, 'Object')),
];

/**
 * Returns the text for which the server searches. If a setting allows searches for a part of a number, the text is for
 * example "Partial:ART". If it is too short for such a search, returns the minimum length as a number.
 */
export function barcodeOrMinimumLength(text: string): string | number {
  const rule = isSettingApplicable('BlankLocationSearch') ? getSetting('BlankLocationSearch').value : '';
  const minimumLength = rule === 'Yes' ? 0 : Number.parseInt(rule, 10);
  if (Number.isNaN(minimumLength)) return text;
  return text.length < minimumLength ? minimumLength : `Partial:${text.toUpperCase()}`;
}

/**
 * Shows the results of a search for `text`. Removes the ticks of the objects with the row IDs `oldTicks`, which were
 * ticked before the search. Objects that the user has ticked during the search stay ticked, if they are in the results.
 */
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
 * Asks the server for the warehouse objects with this number. The request also sends pending changes of other objects
 * (table "Code"), and the reply then contains these objects as if they were results. In this case, the request is
 * repeated.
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

/**
 * Searches the warehouse for `text`, and shows the results. Then removes the ticks of the objects with the row IDs
 * `oldTicks`. Does nothing while another search is running.
 */
async function search(text: string, oldTicks: readonly number[] = []): Promise<void> {
  if (searchState.isSearching) return;
  searchState.text = text;
  if (!text) return void message.alert('No Search Value Entered', { title: 'Search Cancelled' });
  // The text for the server, or a number if the text is too short: the minimum length.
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

/**
 * Searches the warehouse for the text in the search field, or for another one. Does nothing while another search is
 * running.
 */
export const searchObjects = (text = searchState.text): Promise<void> => search(text, tickedObjectIds.keys);

/** Repeats the last search after a change, even if the user has typed another text since. */
export const searchAgain = async (): Promise<void> =>
  searchState.searchedText ? search(searchState.searchedText) : undefined;

/**
 * Updates the results of the last search from the database, for example after objects were moved. If the user has
 * searched for a location, objects that are no longer there disappear from the results.
 */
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
