import { computed, signal } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { drawable } from '#session/current';
import { itemActions } from '../items/itemActions';
import { expandsAfterAdd, focus } from '../list/focus';
import { lineCommands } from '../list/rowCommands';
import { figure, totalOf } from '../list/rowFigures';
import { layout } from '../state/layout';
import { isGoods, isProduct, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { isIn, place } from '../state/place';
import { screen } from '../state/screen';
import { catalogue, type Entry } from './catalogue';

/** Tools that close above move the rows beneath: that waits until the thumb has come to rest. */
const AT_REST = 400;

/** The entry that was tapped last, and the line that came of it. */
const tapped = drawable({ entry: 0, line: 0 });
const toolsLine = signal(0);
let moving: ReturnType<typeof setTimeout> | undefined;

export function noteTap(entry: Entry, line: number): void {
  Object.assign(tapped, { entry: entry.tableID, line });
  const moveTools = () => {
    catalogue.entries.select(entry);
    toolsLine.value = line;
  };
  clearTimeout(moving);
  const open = catalogue.entries.selected;
  if (open && open.tableID !== entry.tableID && layout.isPhone) moving = setTimeout(moveTools, AT_REST);
  else moveTools();
}

export function forgetTap(): void {
  clearTimeout(moving);
  Object.assign(tapped, { entry: 0, line: 0 });
  catalogue.entries.select();
}

const lineOf = (entry: Entry): Line | undefined =>
  tapped.entry === entry.tableID ? lines.get(tapped.line) : undefined;

/** The pieces of each description in the chosen destination, and the codes that the list holds. */
const counts = computed(() => {
  const { isAssets } = screen;
  const { dest } = place;
  const pieces = new Map<string, number>();
  for (const line of lines.all()) {
    const isCounted = isAssets ? isProduct(line) : isGoods(line) && modeOf(line) === 'E' && isIn(dest, line.rcto);
    if (isCounted) pieces.set(line.rcdesc, (pieces.get(line.rcdesc) ?? 0) + Number(line.rcest || 1));
  }
  return { pieces, codes: new Set(lines.list.rows.map(({ inid }) => inid)) };
});

/** How many the estimate has of an entry; of actual pieces, the number to write on the label. */
export function labelOf(entry: Entry): string {
  if (screen.mode === 'A' && !screen.isAssets) {
    const number = lineOf(entry)?.rcno;
    return number ? `#${number}` : '';
  }
  const { pieces, codes } = counts.value;
  const count = codes.has(entry.ccode) && pieces.get(entry.cdesc);
  return count ? count.toFixed(0) : '';
}

export const showsVolume = (): boolean =>
  layout.isPhone || screen.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

/** A voided line has no volume, and gets none. */
const focusedCode = computed(() => {
  const line = lines.get(focus.id);
  return line && !isVoided(line) ? line.inid : '';
});

const isFocused = ({ ccode }: Entry): boolean => !!ccode && focusedCode.value === ccode;

/** The entry's own figure, until a line has come of it or one of its lines is the current one. */
export function volumeOf(entry: Entry): string {
  const line = isFocused(entry) ? lines.get(focus.id) : lineOf(entry);
  return line ? totalOf(line) : figure(entry.cmeters, entry.ckgs, entry.clbs);
}

/** Otherwise a tap on the figure is a tap on the row. */
export const stepsVolume = (): boolean => getSetting('InventoryVolumeInc').value !== '0';

/** The figure of the current line's entry makes that line larger. */
export const volumeStep = (entry: Entry): Command | undefined =>
  isFocused(entry)
    ? { text: volumeOf(entry), repeats: true, run: () => itemActions.addVolumeInc(focus.id) }
    : undefined;

/** On a phone the list is out of sight: the line that was just added is worked on from its entry. */
export function entryTools(): Command[] {
  const line = layout.isPhone && !screen.isAssets && expandsAfterAdd() && lines.get(toolsLine.value);
  if (!line) return [];
  const all = lineCommands(line);
  if (isVoided(line)) return [all.void];
  const always = [all.copy, all.split].map((command) => ({ ...command, shown: true }));
  return [
    all.edit,
    all.quantity,
    all.volume,
    all.condition,
    all.packing,
    all.camera,
    all.crating,
    ...[...always, all.special, all.delete, all.void, all.sort],
  ];
}
