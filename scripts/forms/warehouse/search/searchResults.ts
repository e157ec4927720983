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

const NOTHING = { ctype: 'No', cnumber: 'No Items Found', cdesc: 'No items match the current search criteria' };

/** `text` stands in the field; the lists answer `searched`. */
export const searchState = createState({ text: '', searched: '', isSearching: false });
export const objects = new DataSource<Partial<WarehouseObject>>();
export const contents = new DataSource<Code>({ sort: [{ by: 'cnumber' }] });
export const tickedObjectIds = new ReactiveSet<number>();

const isWanted = (row: Code, text: string): boolean =>
  isSameCode(row.cnumber, text) ||
  (getSetting('SearchObjectsByClientRef').check('yes') && isSameCode(row.cshort, text));

/** What carries the text is shown in full; what can be acted on, and all else, is listed beneath. */
export const splitResults = (rows: readonly Code[], text: string): [named: Code[], listed: Code[]] => [
  rows.filter((row) => isWanted(row, text)),
  rows.filter((row) => !isWanted(row, text) || isSameCode(row.ctype, 'Object')),
];

/** What the office is asked for, or the least length that the text has not reached. */
export function barcodeOrMinimumLength(text: string): string | number {
  const rule = isSettingApplicable('BlankLocationSearch') ? getSetting('BlankLocationSearch').value : '';
  const least = rule === 'Yes' ? 0 : Number.parseInt(rule, 10);
  if (Number.isNaN(least)) return text;
  return text.length < least ? least : `Partial:${text.toUpperCase()}`;
}

/** Only `earlier` ticks end with it: what has been ticked meanwhile stays ticked, as far as it is still there. */
async function list(rows: readonly Code[], text: string, earlier: readonly number[] = []): Promise<void> {
  const [named, listed] = splitResults(rows, text);
  const linked = await joinContainers(named);
  batch(() => {
    // What has just been changed stays open.
    if (text !== searchState.searched) contents.select();
    searchState.searched = text;
    tickedObjectIds.set(earlier, false);
    tickedObjectIds.retainOnly(rows.map(({ tableID }) => tableID));
    objects.set(rows.length ? linked : [NOTHING]);
    contents.set(listed);
  });
}

/** Changed codes go along with a search and come back among its finds, wherever they stand: only the next answer is clean. */
async function lookFor(barcode: string): Promise<SyncResult> {
  const waiting = await database.q({
    table: 'Sync',
    conditions: [{ name: 'stable', op: 'eq', val: 'Code' }],
    limit: 1,
  });
  const reply = await sync.sendRequest(createSearchRequest(barcode));
  return waiting.length && reply.outcome === 'done' ? sync.sendRequest(createSearchRequest(barcode)) : reply;
}

async function fetchRows(barcode: string, text: string, earlier: readonly number[]): Promise<void> {
  const reply = await lookFor(barcode);
  showRequestError(reply, SEARCH_FAILED, '');
  if (reply.outcome !== 'done') return;
  await list(await updateStoredCopies(reply.updates.Code), text, earlier);
  void sync.finaliseSync();
}

async function lookAgain(text: string, earlier: readonly number[] = []): Promise<void> {
  if (searchState.isSearching) return;
  searchState.text = text;
  if (!text) return void message.alert('No Search Value Entered', { title: 'Search Cancelled' });
  const barcode = barcodeOrMinimumLength(text);
  if (typeof barcode === 'number')
    return void message.alert('Blank Location Search is disabled. Please enter more than %1 characters.', {
      params: barcode,
    });
  searchState.isSearching = true;
  await fetchRows(barcode, text, earlier).finally(() => {
    searchState.isSearching = false;
  });
}

/** Always asks the office. A search that is asked for while one is under way is dropped. */
export const searchObjects = (text = searchState.text): Promise<void> => lookAgain(text, tickedObjectIds.keys);

/** After a change the same thing is looked for, whatever has been typed since. */
export const searchAgain = async (): Promise<void> =>
  searchState.searched ? lookAgain(searchState.searched) : undefined;

/** Shows the listed rows as they are stored now, without those that have left the place that was searched. */
export async function refreshResults(): Promise<void> {
  const { searched } = searchState;
  const standsThere = ({ clocation }: Code) => isSameCode(clocation, searched);
  const stoodThere = new Set(contents.rows.filter(standsThere).map(({ tableID }) => tableID));
  const ids = [...objects.rows, ...contents.rows].flatMap(({ tableID }) => tableID ?? []);
  const stored = await readObjects([...new Set(ids)]);
  if (!stored.length || searched !== searchState.searched) return;
  const rows = stored.filter((row) => standsThere(row) || !stoodThere.has(row.tableID));
  await list(rows, searched);
}

export function clearSearch(): void {
  Object.assign(searchState, { text: '', searched: '' });
  for (const one of [objects, contents, tickedObjectIds]) one.clear();
}
