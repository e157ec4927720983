import { batch } from '@preact/signals-core';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import type { InventoryItem } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';

/** The inventory item that the user has tapped or added last. */
export const activeItem = createState({
  id: 0,
  /** Whether its buttons are visible. */
  isExpanded: false,
  /** Whether another item has the same number. Only then can the user delete an actual item, which has a label. */
  hasDuplicateNumber: false,
});

/** Whether the buttons of an item become visible immediately after it was added. */
export const shouldShowButtonsAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

/** Whether the inventory list contains the item, but a search hides it. */
export const isHiddenBySearch = (item?: InventoryItem): boolean =>
  !!item && inventoryItems.list.rows.includes(item) && !inventoryItems.list.visibleRows.includes(item);

/** Selects an item in the inventory list, and scrolls to it. Clears the search if it hides the item. */
export function activateItem(id: number, isExpanded = shouldShowButtonsAfterAdd()): void {
  const item = inventoryItems.get(id);
  // Clear the search before scrolling, because the list scrolls to its top when the search changes.
  if (isHiddenBySearch(item)) inventoryItems.list.search('');
  batch(() => {
    Object.assign(activeItem, { id: item ? id : 0, isExpanded, hasDuplicateNumber: false });
    inventoryItems.list.select(item);
    if (item) inventoryItems.list.scrollToRow(item);
  });
}

/**
 * Scrolls to the selected item after a filter has changed. If the list doesn't contain it any more, scrolls to the top.
 */
export function scrollToActiveItem(): void {
  const item = inventoryItems.list.selected;
  if (item) inventoryItems.list.scrollToRow(item);
  else inventoryItems.list.scrollToTop();
}

/** Selects an item that the user has tapped, and shows its buttons. If they are already visible, hides them. */
export async function tapItem(item: InventoryItem): Promise<void> {
  const isAlreadyExpanded = activeItem.id === item.tableID && activeItem.isExpanded;
  activateItem(item.tableID, !isAlreadyExpanded);
  const isNumberUnique = await remcost.checkrcno({ ...item, rpidnumber: current.removal.rnumber });
  if (activeItem.id === item.tableID) activeItem.hasDuplicateNumber = !isNumberUnique;
}

/** Returns the row IDs of the items that can be ticked. Voided items can't. */
export const getTickableIds = (rows: readonly InventoryItem[]): number[] =>
  rows.flatMap((item) => (isVoided(item) ? [] : item.tableID));

/**
 * Ticks items in the inventory list, or removes their ticks. In asset management, only one row can be ticked: the
 * product to which scanned items are added.
 */
export function setTicks(ids: readonly number[], isTicked: boolean): void {
  batch(() => {
    if (inventoryState.isAssetJob) inventoryItems.ticks.clear();
    inventoryItems.ticks.set(ids, isTicked);
    if (inventoryItems.tickedIds().length > 1) activeItem.isExpanded = false;
  });
}
