import { batch } from '@preact/signals-core';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import type { InventoryLine } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';

/** The line that the user has tapped or added last. */
export const activeLine = createState({
  id: 0,
  /** Whether its buttons are visible. */
  isExpanded: false,
  /** Whether another line has the same number. Only then can the user delete an actual line. */
  hasDuplicateNumber: false,
});

export const shouldExpandAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

/** Whether the list contains the line, but the search box hides it. */
export const isHiddenBySearch = (line?: InventoryLine): boolean =>
  !!line && inventoryLines.list.rows.includes(line) && !inventoryLines.list.visibleRows.includes(line);

/** Makes a line the active one, and scrolls to it. Clears the search if it hides the line. */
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

/** Scrolls to the active line after the list has got other lines. If it isn't in the list, scrolls to the top. */
export function scrollToActiveLine(): void {
  const line = inventoryLines.list.selected;
  if (line) inventoryLines.list.scrollToRow(line);
  else inventoryLines.list.scrollToTop();
}

/** Shows the buttons of a line, or hides them if they are already visible. */
export async function tapLine(line: InventoryLine): Promise<void> {
  activateLine(line.tableID, activeLine.id !== line.tableID || !activeLine.isExpanded);
  const isNumberUnique = await remcost.checkrcno({ ...line, rpidnumber: current.removal.rnumber });
  if (activeLine.id === line.tableID) activeLine.hasDuplicateNumber = !isNumberUnique;
}

export const getTickableIds = (rows: readonly InventoryLine[]): number[] =>
  rows.flatMap((line) => (isVoided(line) ? [] : line.tableID));

/**
 * Ticks lines, or removes their ticks. In asset management, only one line can be ticked: the product to which scanned
 * items are added.
 */
export function setTicks(ids: readonly number[], isTicked: boolean): void {
  batch(() => {
    if (inventoryState.isAssetJob) inventoryLines.ticks.clear();
    inventoryLines.ticks.set(ids, isTicked);
    if (inventoryLines.tickedIds().length > 1) activeLine.isExpanded = false;
  });
}
