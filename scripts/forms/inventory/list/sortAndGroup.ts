import { batch } from '@preact/signals-core';
import { choose } from '#core/view/dialogs/actionSheet';
import type { SortKey } from '#core/view/lists/sorting';
import { columnsOf } from '#database/map/columns';
import type { Remcost } from '#database/rows';
import { storage } from '#device/storage';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { type InventoryLine, isProduct, itemNumberOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';

type LineSortKey = SortKey<InventoryLine>;

/** Row IDs go up, so this is the order in which the lines were added. */
const byAdded: LineSortKey = { by: 'tableID', as: 'number' };
const byNumber: LineSortKey = { by: itemNumberOf, as: 'number' };
const byTranslatedName: LineSortKey = { by: ({ rcdesc }) => translate(rcdesc) };

const COMPANY_SORT = 'Sort by Default';
const NEWEST_FIRST = 'Sort by Added (Desc)';
const SORT_STORAGE_KEY = 'currentInventorySort';

const sortKeysByText = new Map<string, LineSortKey[]>([
  ['Sort by Added (Asc)', [byAdded]],
  [NEWEST_FIRST, [{ ...byAdded, descending: true }]],
  ['Sort by Number (Asc)', [byNumber]],
  ['Sort by Number (Desc)', [{ ...byNumber, descending: true }]],
  ['Sort by Description', [byTranslatedName, byNumber]],
  ['Sort by Room', [{ by: ({ rcroom }) => translate(rcroom) }, byNumber]],
]);

const groupColumnsByText = new Map<string, '' | 'rcto' | 'rcroom'>([
  ['Group by None', ''],
  ['Group by Destination', 'rcto'],
  ['Group by Room', 'rcroom'],
]);

/** In asset management, each product is followed by its items. */
const assetSortKeys: LineSortKey[] = [byTranslatedName, { by: (line) => (isProduct(line) ? 0 : 1) }, byNumber];

/** The column by which the list is grouped: the destination (`rcto`), the room (`rcroom`) or none. */
export const inventoryGrouping = createState({ column: '' as '' | 'rcto' | 'rcroom' });

/** Returns the column by which the list is grouped. If it is empty, all lines are in one group. */
export const getGroupColumn = () => (inventoryState.isAssetJob ? '' : inventoryGrouping.column);

/**
 * Returns the sort order that the office has set, such as "rcroom,desc,rcno": by room in descending order, then by
 * number. Skips names that are not columns of a line.
 */
export function getCompanySort(): { column: keyof Remcost; descending: boolean }[] {
  const words = getSetting('InventoryCustomSort')
    .value.toLowerCase()
    .trim()
    .split(/\s*,\s*/);
  return words.flatMap((word, index) => {
    const column = columnsOf('Remcost').get(word) as keyof Remcost | undefined;
    return column ? [{ column, descending: words[index + 1] === 'desc' }] : [];
  });
}

const createCompanySortKeys = (): LineSortKey[] =>
  getCompanySort().map(({ column, descending }) => ({
    ...(column === 'rcno' ? byNumber : column === 'tableID' ? byAdded : { by: column as keyof InventoryLine }),
    descending,
  }));

const getSelectedSort = (): string => storage.get(SORT_STORAGE_KEY) || NEWEST_FIRST;
const getSelectedSortKeys = (): LineSortKey[] => sortKeysByText.get(getSelectedSort()) ?? createCompanySortKeys();

/** Sorts and groups the inventory list as the user has selected it, and sets which columns its search box searches. */
export function applySortAndGroup(): void {
  const sortKeys = inventoryState.isAssetJob ? assetSortKeys : getSelectedSortKeys();
  inventoryLines.list.setOptions({
    // Also sort by row ID, so that lines with equal values keep their positions when one of them is changed.
    sort: [...sortKeys, byAdded],
    group: { by: getGroupColumn() || (() => '') },
    search: ['rcroom', 'rcto', 'rcdesc', ...(inventoryState.isAssetJob ? (['rcclientref', 'rcparent'] as const) : [])],
  });
}

/** Lets the user choose how the inventory list is sorted or grouped. The current choices have a tick. */
export async function chooseSortAndGroup(): Promise<void> {
  const companySorts = getCompanySort().length ? [COMPANY_SORT] : [];
  const texts = [...groupColumnsByText.keys(), ...companySorts, ...sortKeysByText.keys()];
  const isSelected = (text: string) =>
    text === getSelectedSort() || groupColumnsByText.get(text) === inventoryGrouping.column;
  const choice = await choose(texts.map((text) => ({ text, icon: isSelected(text) ? 'check' : '' })));
  if (!choice) return;
  batch(() => {
    const groupColumn = groupColumnsByText.get(choice.text);
    if (groupColumn === undefined) storage.set(SORT_STORAGE_KEY, choice.text);
    else inventoryGrouping.column = groupColumn;
    applySortAndGroup();
  });
  inventoryLines.list.scrollToTop();
}
