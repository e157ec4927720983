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
 * Whether the catalogue shows buttons for the last added item. A phone needs them, because the open catalogue hides the
 * inventory list there.
 */
export const hasTappedLineButtons = (): boolean =>
  inventoryState.isPhone && !inventoryState.isAssetJob && shouldExpandAfterAdd();

/** Returns the item that the user has added or changed by the last tap on the catalogue. */
export const getTappedLine = (): InventoryLine | undefined => inventoryLines.get(lastTap.lineId);

const keyOfTappedLine = computed(() => {
  const line = getTappedLine();
  return line && catalogueKeyOfLine(line);
});

/** Returns the last added item if it was added from this entry of the catalogue. */
const findTappedLine = (entry: CatalogueEntry): InventoryLine | undefined =>
  catalogueKeyOfEntry(entry) === keyOfTappedLine.value ? getTappedLine() : undefined;

/**
 * The quantities that the catalogue shows beside its entries, by the names of the items: how many the estimate has for
 * the selected destination. In asset management, it is how many the job has of each product.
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
    const { rcdesc: name, rcest: quantity } = line;
    if (isCounted) quantities.set(name, (quantities.get(name) ?? 0) + Number(quantity || 1));
  }
  return quantities;
});

/**
 * Returns the text beside an entry of the catalogue. In an estimate, this is the quantity that the job already has.
 * Actual items have labels, so it is the number that the packer has to write on the label of the last added item.
 */
export function formatQuantityOrNumber(entry: CatalogueEntry): string {
  if (inventoryState.mode === 'A' && !inventoryState.isAssetJob) {
    const itemNumber = findTappedLine(entry)?.rcno;
    return itemNumber ? `#${itemNumber}` : '';
  }
  return quantitiesByName.value.get(entry.cdesc)?.toFixed(0) ?? '';
}

/** Whether the catalogue shows volumes. The office can turn them off for actual items, except on phones. */
export const isVolumeShown = (): boolean =>
  inventoryState.isPhone || inventoryState.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

/**
 * The item that the user has selected in the inventory list. It is undefined for a voided item, which has no volume.
 */
const activeLineWithVolume = computed(() => {
  const line = inventoryLines.get(activeLine.id);
  return line && !isVoided(line) ? line : undefined;
});
const keyOfActiveLine = computed(() => activeLineWithVolume.value && catalogueKeyOfLine(activeLineWithVolume.value));

/**
 * Returns the volume or weight that the catalogue shows for one piece. If the selected or the last added item was added
 * from this entry, it is the volume of this item. Otherwise, it is the default volume of the entry.
 */
export function formatCatalogueVolume(entry: CatalogueEntry): string {
  const isOfSelectedItem = catalogueKeyOfEntry(entry) === keyOfActiveLine.value;
  const line = isOfSelectedItem ? activeLineWithVolume.value : findTappedLine(entry);
  if (line) {
    const { rccube: volume, rckgs: kilograms, rclbs: pounds } = line;
    return formatWeightOrVolume(volume, kilograms, pounds);
  }
  const { cmeters: defaultVolume, ckgs: defaultKilograms, clbs: defaultPounds } = entry;
  return formatWeightOrVolume(defaultVolume, defaultKilograms, defaultPounds);
}

/**
 * Whether a tap on a volume in the catalogue makes the selected item larger. The office can turn this off. It isn't
 * available for users who prefer weights.
 */
export const canIncreaseVolume = (): boolean =>
  getSetting('InventoryVolumeInc').value !== '0' && !preferredWeightUnit();

/** Returns the button that makes the selected item larger. Returns undefined if it was added from another entry. */
export const createVolumeCommand = (entry: CatalogueEntry): Command | undefined =>
  catalogueKeyOfEntry(entry) === keyOfActiveLine.value
    ? { text: formatCatalogueVolume(entry), allowsDoubleTap: true, run: () => itemActions.addVolumeInc(activeLine.id) }
    : undefined;

/** Returns the buttons for the last added item. On a phone, they are below the catalogue. */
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
