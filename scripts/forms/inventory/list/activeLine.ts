import { batch } from '@preact/signals-core';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { createState, current } from '#session/current';
import type { Line } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';

/** The line that was tapped or added last. */
export const activeLine = createState({
  id: 0,
  /** Its buttons show. */
  isExpanded: false,
  /** Another line has its number, so that it may be deleted although it is an actual one. */
  hasDuplicateNumber: false,
});

export const shouldExpandAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

/** Whether a search keeps the line out of sight. */
export const isHiddenBySearch = (line?: Line): boolean =>
  !!line && lines.list.rows.includes(line) && !lines.list.visibleRows.includes(line);

/** Makes a line the current one, and brings it into sight: a search that doesn't find it is over. */
export function activateLine(id: number, isOpen = shouldExpandAfterAdd()): void {
  const line = lines.get(id);
  // Before the rest, as the list scrolls to its top for another search.
  if (isHiddenBySearch(line)) lines.list.search('');
  batch(() => {
    Object.assign(activeLine, { id: line ? id : 0, isExpanded: isOpen, hasDuplicateNumber: false });
    lines.list.select(line);
    if (line) lines.list.scrollToRow(line);
  });
}

/** Other lines have come into the list: it shows the current one where that is among them, else its beginning. */
export function scrollToActiveLine(): void {
  const line = lines.list.selected;
  if (line) lines.list.scrollToRow(line);
  else lines.list.scrollToTop();
}

export async function tapLine(line: Line): Promise<void> {
  activateLine(line.tableID, activeLine.id !== line.tableID || !activeLine.isExpanded);
  const isUnique = await remcost.checkrcno({ ...line, rpidnumber: current.removal.rnumber });
  if (activeLine.id === line.tableID) activeLine.hasDuplicateNumber = !isUnique;
}

export const getTickableIds = (rows: readonly Line[]): number[] =>
  rows.flatMap((line) => (isVoided(line) ? [] : line.tableID));

/** In asset management one tick names the product that scans add to. */
export function setTicks(ids: readonly number[], on: boolean): void {
  batch(() => {
    if (inventoryState.isAssetJob) lines.ticks.clear();
    lines.ticks.set(ids, on);
    if (lines.tickedIds().length > 1) activeLine.isExpanded = false;
  });
}
