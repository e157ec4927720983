import { computed } from '@preact/signals-core';
import type { Command } from '#core/view/controls/commands';
import { isVoided } from '#records/items/voided';
import { getSetting } from '#session/codes';
import { preferredWeightUnit } from '#session/formats/measures';
import { itemActions } from '../items/itemActions';
import { activeItem, shouldShowButtonsAfterAdd } from '../list/activeLine';
import { createItemCommands } from '../list/rowCommands';
import { formatWeightOrVolume } from '../list/rowTexts';
import {
  catalogueKeyOfItem,
  type InventoryItem,
  isCalculatedMaterial,
  isFurnitureOrPacking,
  isProduct,
  modeOf,
} from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { isInPlace, selectedPlace } from '../state/selectedPlace';
import { type CatalogueEntry, catalogueKeyOfEntry } from './catalogue';
import { lastTap } from './lastTap';

/**
 * Whether the buttons for the last added item are below the catalogue. A phone needs them there, because the open
 * catalogue hides the inventory list, which has these buttons otherwise. The office can decide that no buttons appear
 * after an item was added. In asset management, items have other buttons, which are only in the list.
 */
export const hasLastAddedItemButtons = (): boolean =>
  inventoryState.isPhone && !inventoryState.isAssetJob && shouldShowButtonsAfterAdd();

/** Returns the item that the last tap on the catalogue has added, or whose quantity this tap has increased. */
export const getLastAddedItem = (): InventoryItem | undefined => inventoryItems.get(lastTap.itemId);

const keyOfLastAddedItem = computed(() => {
  const item = getLastAddedItem();
  return item && catalogueKeyOfItem(item);
});

/** Returns the last added item if it was added from this entry of the catalogue, and otherwise undefined. */
const getLastAddedItemIfFrom = (entry: CatalogueEntry): InventoryItem | undefined =>
  catalogueKeyOfEntry(entry) === keyOfLastAddedItem.value ? getLastAddedItem() : undefined;

/**
 * The quantities that the catalogue shows beside its entries, by the names of the items: how many the estimate has for
 * the selected destination. In asset management, it is how many the job has of each product.
 */
const quantitiesByName = computed(() => {
  const { isAssetJob } = inventoryState;
  const isInEstimate = (item: InventoryItem) =>
    isFurnitureOrPacking(item) &&
    modeOf(item) === 'E' && // estimated, not actual
    !isCalculatedMaterial(item) &&
    isInPlace(selectedPlace.dest, item.rcto);
  const quantities = new Map<string, number>();
  for (const item of inventoryItems.all()) {
    const isCounted = isAssetJob ? isProduct(item) : isInEstimate(item);
    const { rcdesc: name, rcest: quantity } = item;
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
    const itemNumber = getLastAddedItemIfFrom(entry)?.rcno;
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
const activeItemWithVolume = computed(() => {
  const item = inventoryItems.get(activeItem.id);
  return item && !isVoided(item) ? item : undefined;
});
const keyOfActiveItem = computed(() => activeItemWithVolume.value && catalogueKeyOfItem(activeItemWithVolume.value));

/**
 * Returns the volume or weight that the catalogue shows for one piece. If the selected or the last added item was added
 * from this entry, it is the volume of this item. Otherwise, it is the default volume of the entry.
 */
export function formatCatalogueVolume(entry: CatalogueEntry): string {
  const isOfSelectedItem = catalogueKeyOfEntry(entry) === keyOfActiveItem.value;
  const item = isOfSelectedItem ? activeItemWithVolume.value : getLastAddedItemIfFrom(entry);
  if (item) {
    const { rccube: volume, rckgs: kilograms, rclbs: pounds } = item;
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
  catalogueKeyOfEntry(entry) === keyOfActiveItem.value
    ? { text: formatCatalogueVolume(entry), allowsDoubleTap: true, run: () => itemActions.addVolumeInc(activeItem.id) }
    : undefined;

/** Returns the buttons for the last added item. On a phone, they are below the catalogue. */
export function createLastAddedItemCommands(item: InventoryItem): Command[] {
  const commands = createItemCommands(item);
  if (isVoided(item)) return [commands.void];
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
