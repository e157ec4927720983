import { batch } from '@preact/signals-core';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import type { InventoryLine } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';

/** The inventory item that the user has tapped or added last. */
export const activeLine = createState({
  id: 0,
  /** Whether its buttons are visible. */
  isExpanded: false,
  /** Whether another item has the same number. Only then can the user delete an actual item, which has a label. */
  hasDuplicateNumber: false,
});

/** Whether the buttons of an item become visible immediately after it was added. */
export const shouldExpandAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

/** Whether the inventory list contains the item, but a search hides it. */
export const isHiddenBySearch = (line?: InventoryLine): boolean =>
  !!line && inventoryLines.list.rows.includes(line) && !inventoryLines.list.visibleRows.includes(line);

/** Selects an item in the inventory list, and scrolls to it. Clears the search if it hides the item. */
export function activateLine(id: number, isExpanded = shouldExpandAfterAdd()): void {
  const line = inventoryLines.get(id);
  // Clear the search before scrolling, because the list scrolls to its top when the search changes.
  if (isHiddenBySearch(line)) inventoryLines.list.search('');
  batch(() => {
    Object.assign(activeLine, { id: line ? id : 0, isExpanded, hasDuplicateNumber: false });
    inventoryLines.list.select(line);
    if (line) inventoryLines.list.scrollToRow(line);
  });
}

/**
 * Scrolls to the selected item after a filter has changed. If the list doesn't contain it any more, scrolls to the top.
 */
export function scrollToActiveLine(): void {
  const line = inventoryLines.list.selected;
  if (line) inventoryLines.list.scrollToRow(line);
  else inventoryLines.list.scrollToTop();
}

/** Selects an item that the user has tapped, and shows its buttons. If they are already visible, hides them. */
export async function tapLine(line: InventoryLine): Promise<void> {
  const isAlreadyExpanded = activeLine.id === line.tableID && activeLine.isExpanded;
  activateLine(line.tableID, !isAlreadyExpanded);
  const isNumberUnique = await remcost.checkrcno({ ...line, rpidnumber: current.removal.rnumber });
  if (activeLine.id === line.tableID) activeLine.hasDuplicateNumber = !isNumberUnique;
}

/** Returns the row IDs of the items that can be ticked. Voided items can't. */
export const getTickableIds = (rows: readonly InventoryLine[]): number[] =>
  rows.flatMap((line) => (isVoided(line) ? [] : line.tableID));

/**
 * Ticks items in the inventory list, or removes their ticks. In asset management, only one row can be ticked: the
 * product to which scanned items are added.
 */
export function setTicks(ids: readonly number[], isTicked: boolean): void {
  batch(() => {
    if (inventoryState.isAssetJob) inventoryLines.ticks.clear();
    inventoryLines.ticks.set(ids, isTicked);
    if (inventoryLines.tickedIds().length > 1) activeLine.isExpanded = false;
  });
}
