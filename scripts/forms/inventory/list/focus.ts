import { batch } from '@preact/signals-core';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { current, drawable } from '#session/current';
import type { Line } from '../state/line';
import { lines } from '../state/lines';
import { screen } from '../state/screen';

/** The line that was tapped or added last. */
export const focus = drawable({
  id: 0,
  /** Its buttons show. */
  isOpen: false,
  /** Another line has its number, so that it may be deleted although it is an actual one. */
  isDouble: false,
});

export const expandsAfterAdd = (): boolean => ['', 'Yes'].includes(getSetting('InventExpand').value);

/** Whether a search keeps the line out of sight. */
export const isSearchedAway = (line?: Line): boolean =>
  !!line && lines.list.rows.includes(line) && !lines.list.view.includes(line);

/** Makes a line the current one, and brings it into sight: a search that doesn't find it is over. */
export function focusOn(id: number, isOpen = expandsAfterAdd()): void {
  const line = lines.get(id);
  // Before the rest, as the list scrolls to its top for another search.
  if (isSearchedAway(line)) lines.list.search('');
  batch(() => {
    Object.assign(focus, { id: line ? id : 0, isOpen, isDouble: false });
    lines.list.select(line);
    if (line) lines.list.reveal(line);
  });
}

/** Other lines have come into the list: it shows the current one where that is among them, else its beginning. */
export function rescroll(): void {
  const line = lines.list.selected;
  if (line) lines.list.reveal(line);
  else lines.list.scrollToTop();
}

export async function tapLine(line: Line): Promise<void> {
  focusOn(line.tableID, focus.id !== line.tableID || !focus.isOpen);
  const isUnique = await remcost.checkrcno({ ...line, rpidnumber: current.removal.rnumber });
  if (focus.id === line.tableID) focus.isDouble = !isUnique;
}

export const tickable = (rows: readonly Line[]): number[] =>
  rows.flatMap((line) => (isVoided(line) ? [] : line.tableID));

/** In asset management one tick names the product that scans add to. */
export function tick(ids: readonly number[], on: boolean): void {
  batch(() => {
    if (screen.isAssets) lines.ticks.clear();
    lines.ticks.set(ids, on);
    if (lines.ticked().length > 1) focus.isOpen = false;
  });
}
