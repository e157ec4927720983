import { computed } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import { itemActions } from '../items/itemActions';
import { activeLine, shouldExpandAfterAdd } from '../list/activeLine';
import { createLineCommands } from '../list/rowCommands';
import { formatWeightOrVolume } from '../list/rowTexts';
import {
  catalogueKeyOfLine,
  type InventoryLine,
  isCalculatedMaterial,
  isFurnitureOrPacking,
  isProduct,
  modeOf,
} from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { isInPlace, selectedPlace } from '../state/selectedPlace';
import { type CatalogueEntry, catalogueKeyOfEntry } from './catalogue';
import { lastTap } from './lastTap';

/**
 * Whether the catalogue shows buttons for the last added line. A phone needs them, because the list is hidden there.
 */
export const hasTappedLineButtons = (): boolean =>
  inventoryState.isPhone && !inventoryState.isAssetJob && shouldExpandAfterAdd();
export const getTappedLine = (): InventoryLine | undefined => inventoryLines.get(lastTap.lineId);

const keyOfTappedLine = computed(() => {
  const line = getTappedLine();
  return line && catalogueKeyOfLine(line);
});
const findTappedLine = (entry: CatalogueEntry): InventoryLine | undefined =>
  catalogueKeyOfEntry(entry) === keyOfTappedLine.value ? getTappedLine() : undefined;

/**
 * The quantities that the catalogue shows beside its entries, by the names of the items. They are those of the estimate
 * for the selected destination. In asset management, they are those of the products.
 */
const quantitiesByName = computed(() => {
  const { isAssetJob } = inventoryState;
  const isInEstimate = (line: InventoryLine) =>
    isFurnitureOrPacking(line) &&
    modeOf(line) === 'E' &&
    !isCalculatedMaterial(line) &&
    isInPlace(selectedPlace.dest, line.rcto);
  const quantities = new Map<string, number>();
  for (const line of inventoryLines.all()) {
    const isCounted = isAssetJob ? isProduct(line) : isInEstimate(line);
    if (isCounted) quantities.set(line.rcdesc, (quantities.get(line.rcdesc) ?? 0) + Number(line.rcest || 1));
  }
  return quantities;
});

/**
 * Returns the text beside a catalogue entry. In an estimate, it is the quantity that the job has. Actual items are
 * labelled, so there it is the number that the packer has to write on the label of the last added item.
 */
export function formatQuantityOrNumber(entry: CatalogueEntry): string {
  if (inventoryState.mode === 'A' && !inventoryState.isAssetJob) {
    const itemNumber = findTappedLine(entry)?.rcno;
    return itemNumber ? `#${itemNumber}` : '';
  }
  return quantitiesByName.value.get(entry.cdesc)?.toFixed(0) ?? '';
}

export const isVolumeShown = (): boolean =>
  inventoryState.isPhone || inventoryState.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

/** The active line, unless it is voided. Voided lines have no volume. */
const activeLineWithVolume = computed(() => {
  const line = inventoryLines.get(activeLine.id);
  return line && !isVoided(line) ? line : undefined;
});
const keyOfActiveLine = computed(() => activeLineWithVolume.value && catalogueKeyOfLine(activeLineWithVolume.value));

/**
 * Returns the volume or weight of one piece. It is that of the active or the last added line, if this was added from
 * the entry. Otherwise, it is the default of the catalogue.
 */
export function formatCatalogueVolume(entry: CatalogueEntry): string {
  const isActive = catalogueKeyOfEntry(entry) === keyOfActiveLine.value;
  const line = isActive ? activeLineWithVolume.value : findTappedLine(entry);
  return line
    ? formatWeightOrVolume(line.rccube, line.rckgs, line.rclbs)
    : formatWeightOrVolume(entry.cmeters, entry.ckgs, entry.clbs);
}

/** Whether a tap on the volume makes it larger. The office can switch this off, and it doesn't work for weights. */
export const canIncreaseVolume = (): boolean =>
  getSetting('InventoryVolumeInc').value !== '0' && !preferredWeightUnit();

/** Returns the button that increases the volume of the active line, if this line was added from the entry. */
export const createVolumeCommand = (entry: CatalogueEntry): Command | undefined =>
  catalogueKeyOfEntry(entry) === keyOfActiveLine.value
    ? { text: formatCatalogueVolume(entry), allowsDoubleTap: true, run: () => itemActions.addVolumeInc(activeLine.id) }
    : undefined;

/** Returns the buttons for the last added line. They are below the catalogue on a phone. */
export function createTappedLineCommands(line: InventoryLine): Command[] {
  const commands = createLineCommands(line);
  if (isVoided(line)) return [commands.void];
  return [
    commands.edit,
    commands.quantity,
    commands.volume,
    commands.condition,
    commands.packing,
    commands.camera,
    commands.crating,
    { ...commands.copy, visible: true },
    { ...commands.split, visible: true },
    commands.special,
    commands.delete,
    commands.void,
    commands.sort,
  ];
}
