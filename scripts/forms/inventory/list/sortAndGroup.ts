/*
 * Decides how the inventory list is sorted, grouped and searched. The chosen sort is kept in
 * device storage and the chosen grouping in shared state; applySortAndGroup reads both and passes
 * them to the list, so it has to run after either changes. Asset management ignores both choices
 * and uses its own order without groups.
 */
import { batch } from '@preact/signals-core';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import type { SortKey } from '#core/view/lists/sorting';
import { columnsOf } from '#database/map/columns';
import type { JobLine } from '#database/rows';
import { storage } from '#device/storage';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { translate } from '#session/language/translation';
import { type InventoryItem, isProduct, itemNumberOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';

type ItemSortKey = SortKey<InventoryItem>;

/** The order in which the items were added. */
const byRowId: ItemSortKey = { by: 'tableID', as: 'number' };
const byNumber: ItemSortKey = { by: itemNumberOf, as: 'number' };
const byTranslatedName: ItemSortKey = { by: ({ rcdesc }) => translate(rcdesc) };

/**
 * This text is deliberately absent from sortKeysByText: the failed lookup is what leads
 * getSelectedSortKeys to the company's sort.
 */
const COMPANY_SORT = 'Sort by Default';
const NEWEST_FIRST = 'Sort by Added (Desc)';
const SORT_STORAGE_KEY = 'currentInventorySort';

const sortKeysByText = new Map<string, ItemSortKey[]>([
  ['Sort by Added (Asc)', [byRowId]],
  [NEWEST_FIRST, [{ ...byRowId, descending: true }]],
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
const assetSortKeys: ItemSortKey[] = [byTranslatedName, { by: (item) => (isProduct(item) ? 0 : 1) }, byNumber];

export const inventoryGrouping = createState({ column: '' as '' | 'rcto' | 'rcroom' });

/**
 * The chosen column stays stored during an asset job; it is only not applied.
 */
export const getGroupColumn = () => (inventoryState.isAssetJob ? '' : inventoryGrouping.column);

/** The setting "rcroom,desc,rcno" sorts by room in descending order, then by item number. */
export function getCompanySort(): { column: keyof JobLine; descending: boolean }[] {
  const { value: setting } = getSetting('InventoryCustomSort');
  const words = setting
    .toLowerCase()
    .trim()
    .split(/\s*,\s*/);
  // Each word looks at the one after it. In "rcroom,desc,rcno", rcroom sees "desc" and is
  // descending, "desc" itself is no column and drops out, and rcno has nothing after it and is
  // ascending.
  return words.flatMap((word, index) => {
    const column = columnsOf('Remcost').get(word) as keyof JobLine | undefined;
    const isDescending = words[index + 1] === 'desc';
    return column ? [{ column, descending: isDescending }] : [];
  });
}

/** Item numbers and row IDs are compared as numbers: 2 comes before 10. */
function createSortKey(column: keyof JobLine): ItemSortKey {
  if (column === 'rcno') return byNumber;
  return column === 'tableID' ? byRowId : { by: column as keyof InventoryItem };
}

/**
 * The spread makes a copy, so that `descending` doesn't change the shared byNumber and byRowId
 * keys.
 */
const createCompanySortKeys = (): ItemSortKey[] =>
  getCompanySort().map(({ column, descending }) => ({ ...createSortKey(column), descending }));

const getSelectedSort = (): string => storage.get(SORT_STORAGE_KEY) || NEWEST_FIRST;
/**
 * If the company has no sort either, the list is empty and only the row ID added in
 * applySortAndGroup orders the items.
 */
const getSelectedSortKeys = (): ItemSortKey[] => sortKeysByText.get(getSelectedSort()) ?? createCompanySortKeys();

export function applySortAndGroup(): void {
  const sortKeys = inventoryState.isAssetJob ? assetSortKeys : getSelectedSortKeys();
  inventoryItems.list.setOptions({
    // Also sort by row ID, so that items with equal values keep their positions when one of them is changed.
    sort: [...sortKeys, byRowId],
    group: { by: getGroupColumn() || (() => '') },
    search: ['rcroom', 'rcto', 'rcdesc', ...(inventoryState.isAssetJob ? (['rcclientref', 'rcparent'] as const) : [])],
  });
}

export async function chooseSortAndGroup(): Promise<void> {
  const companySorts = getCompanySort().length ? [COMPANY_SORT] : [];
  const texts = [...groupColumnsByText.keys(), ...companySorts, ...sortKeysByText.keys()];
  // Two entries are ticked, one sort and one grouping. For a sort text the map gives undefined,
  // which never equals the column, while "Group by None" matches the empty column.
  const isSelected = (text: string) =>
    text === getSelectedSort() || groupColumnsByText.get(text) === inventoryGrouping.column;
  const choice = await showActionSheet(texts.map((text) => ({ text, icon: isSelected(text) ? 'check' : '' })));
  if (!choice) return;
  batch(() => {
    const groupColumn = groupColumnsByText.get(choice.text);
    // Compare with undefined, not for falsiness: "Group by None" gives '', and would otherwise be
    // stored as a sort.
    const isSorting = groupColumn === undefined;
    if (isSorting) storage.set(SORT_STORAGE_KEY, choice.text);
    else inventoryGrouping.column = groupColumn;
    applySortAndGroup();
  });
  // Scrolls after the batch, when the new order has been applied.
  inventoryItems.list.scrollToTop();
}
