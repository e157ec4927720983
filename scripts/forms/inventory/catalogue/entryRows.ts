import { computed } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import { itemActions } from '../items/itemActions';
import { activeLine, shouldExpandAfterAdd } from '../list/activeLine';
import { createLineCommands } from '../list/rowCommands';
import { formatWeightOrVolume } from '../list/rowTexts';
import { catalogueKeyOfLine, isFurnitureOrPacking, isProduct, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { isInPlace, selectedPlace } from '../state/selectedPlace';
import { type CatalogueEntry, catalogueKeyOfEntry } from './catalogue';
import { lastTap } from './lastTap';

/** On a phone the list is out of sight: the piece that was tapped last is worked on from the catalogue. */
export const hasLineTools = (): boolean =>
  inventoryState.isPhone && !inventoryState.isAssetJob && shouldExpandAfterAdd();
export const getTappedLine = (): Line | undefined => lines.get(lastTap.lineId);

const tappedGood = computed(() => {
  const line = getTappedLine();
  return line && catalogueKeyOfLine(line);
});
const lineOf = (entry: CatalogueEntry): Line | undefined =>
  catalogueKeyOfEntry(entry) === tappedGood.value ? getTappedLine() : undefined;

/** By their names, the job's estimated pieces for this destination; in asset management, its products. */
const pieces = computed(() => {
  const { isAssetJob } = inventoryState;
  const isHere = (line: Line) =>
    isFurnitureOrPacking(line) &&
    modeOf(line) === 'E' &&
    line.rcautocreate !== 'Y' &&
    isInPlace(selectedPlace.dest, line.rcto);
  const counts = new Map<string, number>();
  for (const line of lines.all())
    if (isAssetJob ? isProduct(line) : isHere(line))
      counts.set(line.rcdesc, (counts.get(line.rcdesc) ?? 0) + Number(line.rcest || 1));
  return counts;
});

/** How many the estimate has of an entry; of actual pieces, the number to write on the label. */
export function formatQuantityOrNumber(entry: CatalogueEntry): string {
  if (inventoryState.mode === 'A' && !inventoryState.isAssetJob) {
    const number = lineOf(entry)?.rcno;
    return number ? `#${number}` : '';
  }
  return pieces.value.get(entry.cdesc)?.toFixed(0) ?? '';
}

export const isVolumeShown = (): boolean =>
  inventoryState.isPhone || inventoryState.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

/** A voided line has no volume, and gets none. */
const focused = computed(() => {
  const line = lines.get(activeLine.id);
  return line && !isVoided(line) ? line : undefined;
});
const focusedGood = computed(() => focused.value && catalogueKeyOfLine(focused.value));

/** One piece's figure: the entry's own, until a line has come of it or one of its lines is the current one. */
export function formatEntryVolume(entry: CatalogueEntry): string {
  const line = catalogueKeyOfEntry(entry) === focusedGood.value ? focused.value : lineOf(entry);
  return line
    ? formatWeightOrVolume(line.rccube, line.rckgs, line.rclbs)
    : formatWeightOrVolume(entry.cmeters, entry.ckgs, entry.clbs);
}

/** Whether the office lets a tap on the figure make a piece larger. One that shows a weight is a part of the row. */
export const canIncreaseVolume = (): boolean =>
  getSetting('InventoryVolumeInc').value !== '0' && !preferredWeightUnit();

/** For the good of the current line only. */
export const createVolumeCommand = (entry: CatalogueEntry): Command | undefined =>
  catalogueKeyOfEntry(entry) === focusedGood.value
    ? { text: formatEntryVolume(entry), allowsDoubleTap: true, run: () => itemActions.addVolumeInc(activeLine.id) }
    : undefined;

export function createLineTools(line: Line): Command[] {
  const all = createLineCommands(line);
  if (isVoided(line)) return [all.void];
  const always = [all.copy, all.split].map((command) => ({ ...command, visible: true }));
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
