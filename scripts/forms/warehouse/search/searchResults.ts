import { batch } from '@preact/signals-core';
import { type SyncResult, sync } from '#core/sync/sync';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { ReactiveSet } from '#core/view/lists/reactiveSet';
import { database } from '#database/database';
import type { Code } from '#database/rows';
import { getSetting, isSettingApplicable } from '#session/codes';
import { createState } from '#session/current';
import { isSameCode, joinContainers, type WarehouseObject } from '../records/objectRecords';
import { createSearchRequest, SEARCH_FAILED, showRequestError } from '../records/objectRequests';
import { readObjects, updateStoredCopies } from '../records/storedObjects';

const NO_RESULTS = { ctype: 'No', cnumber: 'No Items Found', cdesc: 'No items match the current search criteria' };

/**
 * `text` is the text in the search field. `searchedText` is the text of the last search, to which the results belong.
 */
export const searchState = createState({ text: '', searchedText: '', isSearching: false });
/** The objects or locations that have the searched number. They are shown with all details. */
export const matchingObjects = new DataSource<Partial<WarehouseObject>>();
/** The list below: everything else that was found, such as the contents of a container or a location. */
export const listedObjects = new DataSource<Code>({ sort: [{ by: 'cnumber' }] });
export const tickedObjectIds = new ReactiveSet<number>();

/** Whether a row has the searched number. An office can allow the client's reference, too. */
const hasSearchedNumber = (row: Code, text: string): boolean =>
  isSameCode(row.cnumber, text) ||
  (getSetting('SearchObjectsByClientRef').check('yes') && isSameCode(row.cshort, text));

/**
 * Splits the results of a search into rows that have the searched number, and rows for the list below. An object with
 * the searched number is also in the list, because the buttons to move and pack it are there.
 */
export const splitResults = (rows: readonly Code[], text: string): [found: Code[], listed: Code[]] => [
  rows.filter((row) => hasSearchedNumber(row, text)),
  rows.filter((row) => !hasSearchedNumber(row, text) || isSameCode(row.ctype, 'Object')),
];

/**
 * Returns the text for which the office searches. If the setting allows to search for a part of a number, this is for
 * example "Partial:ART". If the text is too short for that, returns the required length as a number.
 */
export function barcodeOrMinimumLength(text: string): string | number {
  const rule = isSettingApplicable('BlankLocationSearch') ? getSetting('BlankLocationSearch').value : '';
  const minimumLength = rule === 'Yes' ? 0 : Number.parseInt(rule, 10);
  if (Number.isNaN(minimumLength)) return text;
  return text.length < minimumLength ? minimumLength : `Partial:${text.toUpperCase()}`;
}

/**
 * Shows the results of a search. `oldTicks` are removed. They are the ticks from before the search: objects that the
 * user has ticked while it was running stay ticked, if they are still in the results.
 */
async function showResults(rows: readonly Code[], text: string, oldTicks: readonly number[] = []): Promise<void> {
  const [foundRows, listedRows] = splitResults(rows, text);
  const foundObjects = await joinContainers(foundRows);
  batch(() => {
    // If the same search is repeated after a change, the changed row stays open.
    if (text !== searchState.searchedText) listedObjects.select();
    searchState.searchedText = text;
    tickedObjectIds.set(oldTicks, false);
    tickedObjectIds.retainOnly(rows.map(({ tableID }) => tableID));
    matchingObjects.set(rows.length ? foundObjects : [NO_RESULTS]);
    listedObjects.set(listedRows);
  });
}

/**
 * Asks the office for a number. If there are pending changes of codes, they are sent with the request, and the reply
 * contains the changed codes as if they were results. Therefore the request is repeated then.
 */
async function requestResults(barcode: string): Promise<SyncResult> {
  const pendingChanges = await database.q({
    table: 'Sync',
    conditions: [{ name: 'stable', op: 'eq', val: 'Code' }],
    limit: 1,
  });
  const result = await sync.sendRequest(createSearchRequest(barcode));
  return pendingChanges.length && result.outcome === 'done' ? sync.sendRequest(createSearchRequest(barcode)) : result;
}

async function fetchAndShowResults(barcode: string, text: string, oldTicks: readonly number[]): Promise<void> {
  const result = await requestResults(barcode);
  showRequestError(result, SEARCH_FAILED, '');
  if (result.outcome !== 'done') return;
  await showResults(await updateStoredCopies(result.updates.Code), text, oldTicks);
  void sync.finaliseSync();
}

/** Checks the text, asks the office and shows the results. Only one search runs at a time. */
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

/**
 * Searches the warehouse for the text in the search field, or for another one. Does nothing while another search is
 * running.
 */
export const searchObjects = (text = searchState.text): Promise<void> => search(text, tickedObjectIds.keys);

/** Repeats the last search after a change, even if the user has typed another text since. */
export const searchAgain = async (): Promise<void> =>
  searchState.searchedText ? search(searchState.searchedText) : undefined;

/**
 * Shows the results with the values that are stored now. If the user has searched for a location, objects that have
 * been moved away are removed from the list.
 */
export async function refreshResults(): Promise<void> {
  const { searchedText } = searchState;
  const isAtSearchedLocation = ({ clocation }: Code) => isSameCode(clocation, searchedText);
  const idsAtLocationBefore = new Set(listedObjects.rows.filter(isAtSearchedLocation).map(({ tableID }) => tableID));
  const ids = [...matchingObjects.rows, ...listedObjects.rows].flatMap(({ tableID }) => tableID ?? []);
  const storedRows = await readObjects([...new Set(ids)]);
  if (!storedRows.length || searchedText !== searchState.searchedText) return;
  const rows = storedRows.filter((row) => isAtSearchedLocation(row) || !idsAtLocationBefore.has(row.tableID));
  await showResults(rows, searchedText);
}

export function clearSearch(): void {
  Object.assign(searchState, { text: '', searchedText: '' });
  for (const results of [matchingObjects, listedObjects, tickedObjectIds]) results.clear();
}
