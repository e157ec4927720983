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
  isExpanded: false,
  /** Usually, an actual item can only be deleted if another item has the same number. */
  hasDuplicateNumber: false,
});

export const shouldShowButtonsAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

export const isHiddenBySearch = (item?: InventoryItem): boolean =>
  !!item && inventoryItems.list.rows.includes(item) && !inventoryItems.list.visibleRows.includes(item);

/** Also scrolls to the item, and clears a search that hides it. */
export function activateItem(id: number, isExpanded = shouldShowButtonsAfterAdd()): void {
  const item = inventoryItems.get(id);
  // Do this before scrolling, because the list scrolls to its top when the search changes.
  if (isHiddenBySearch(item)) inventoryItems.list.search('');
  batch(() => {
    Object.assign(activeItem, { id: item ? id : 0, isExpanded, hasDuplicateNumber: false });
    inventoryItems.list.select(item);
    if (item) inventoryItems.list.scrollToRow(item);
  });
}

export function scrollToActiveItem(): void {
  const item = inventoryItems.list.selected;
  if (item) inventoryItems.list.scrollToRow(item);
  else inventoryItems.list.scrollToTop();
}

export async function tapItem(item: InventoryItem): Promise<void> {
  const isAlreadyExpanded = activeItem.id === item.tableID && activeItem.isExpanded;
  activateItem(item.tableID, !isAlreadyExpanded);
  const isNumberUnique = await remcost.checkrcno({ ...item, rpidnumber: current.removal.rnumber });
  if (activeItem.id === item.tableID) activeItem.hasDuplicateNumber = !isNumberUnique;
}

export const getTickableIds = (rows: readonly InventoryItem[]): number[] =>
  rows.flatMap((item) => (isVoided(item) ? [] : item.tableID));

/** In asset management, only one row can be ticked: the product to which scanned items are added. */
export function setTicks(ids: readonly number[], isTicked: boolean): void {
  batch(() => {
    if (inventoryState.isAssetJob) inventoryItems.ticks.clear();
    inventoryItems.ticks.set(ids, isTicked);
    if (inventoryItems.tickedIds().length > 1) activeItem.isExpanded = false;
  });
}
