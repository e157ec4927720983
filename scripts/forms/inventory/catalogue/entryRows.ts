import { computed } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { shownWeight } from '#session/formats/measures';
import { itemActions } from '../items/itemActions';
import { expandsAfterAdd, focus } from '../list/focus';
import { lineCommands } from '../list/rowCommands';
import { figure } from '../list/rowFigures';
import { goodOf, isGoods, isProduct, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { isIn, place } from '../state/place';
import { screen } from '../state/screen';
import { type CatalogueEntry, goodIn } from './catalogue';
import { tapped } from './tapped';

/** On a phone the list is out of sight: the piece that was tapped last is worked on from the catalogue. */
export const hasTools = (): boolean => screen.isPhone && !screen.isAssets && expandsAfterAdd();
export const tappedLine = (): Line | undefined => lines.get(tapped.line);

const tappedGood = computed(() => {
  const line = tappedLine();
  return line && goodOf(line);
});
const lineOf = (entry: CatalogueEntry): Line | undefined =>
  goodIn(entry) === tappedGood.value ? tappedLine() : undefined;

/** By their names, the job's estimated pieces for this destination; in asset management, its products. */
const pieces = computed(() => {
  const { isAssets } = screen;
  const isHere = (line: Line) =>
    isGoods(line) && modeOf(line) === 'E' && line.rcautocreate !== 'Y' && isIn(place.dest, line.rcto);
  const counts = new Map<string, number>();
  for (const line of lines.all())
    if (isAssets ? isProduct(line) : isHere(line))
      counts.set(line.rcdesc, (counts.get(line.rcdesc) ?? 0) + Number(line.rcest || 1));
  return counts;
});

/** How many the estimate has of an entry; of actual pieces, the number to write on the label. */
export function entryLabel(entry: CatalogueEntry): string {
  if (screen.mode === 'A' && !screen.isAssets) {
    const number = lineOf(entry)?.rcno;
    return number ? `#${number}` : '';
  }
  return pieces.value.get(entry.cdesc)?.toFixed(0) ?? '';
}

export const showsVolume = (): boolean =>
  screen.isPhone || screen.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

/** A voided line has no volume, and gets none. */
const focused = computed(() => {
  const line = lines.get(focus.id);
  return line && !isVoided(line) ? line : undefined;
});
const focusedGood = computed(() => focused.value && goodOf(focused.value));

/** One piece's figure: the entry's own, until a line has come of it or one of its lines is the current one. */
export function volumeOf(entry: CatalogueEntry): string {
  const line = goodIn(entry) === focusedGood.value ? focused.value : lineOf(entry);
  return line ? figure(line.rccube, line.rckgs, line.rclbs) : figure(entry.cmeters, entry.ckgs, entry.clbs);
}

/** Whether the office lets a tap on the figure make a piece larger. One that shows a weight is a part of the row. */
export const hasVolumeStep = (): boolean => getSetting('InventoryVolumeInc').value !== '0' && !shownWeight();

/** For the good of the current line only. */
export const volumeStep = (entry: CatalogueEntry): Command | undefined =>
  goodIn(entry) === focusedGood.value
    ? { text: volumeOf(entry), repeats: true, run: () => itemActions.addVolumeInc(focus.id) }
    : undefined;

export function toolsOf(line: Line): Command[] {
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
