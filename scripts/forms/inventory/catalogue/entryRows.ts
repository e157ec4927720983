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

/** On a phone, the open catalogue covers the list, so the last added item has its buttons below the catalogue. */
export const hasLastAddedItemButtons = (): boolean =>
  inventoryState.isPhone && !inventoryState.isAssetJob && shouldShowButtonsAfterAdd();

/** This may also be an item whose quantity the last tap on the catalogue has increased. */
export const getLastAddedItem = (): InventoryItem | undefined => inventoryItems.get(lastTap.itemId);

const keyOfLastAddedItem = computed(() => {
  const item = getLastAddedItem();
  return item && catalogueKeyOfItem(item);
});

const getLastAddedItemIfFrom = (entry: CatalogueEntry): InventoryItem | undefined =>
  catalogueKeyOfEntry(entry) === keyOfLastAddedItem.value ? getLastAddedItem() : undefined;

const quantitiesByName = computed(() => {
  const { isAssetJob } = inventoryState;
  const isInEstimate = (item: InventoryItem) =>
    isFurnitureOrPacking(item) &&
    modeOf(item) === 'E' &&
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

/** For actual items, this is the number that the packer has to write on the label of the last added item. */
export function formatQuantityOrNumber(entry: CatalogueEntry): string {
  if (inventoryState.mode === 'A' && !inventoryState.isAssetJob) {
    const itemNumber = getLastAddedItemIfFrom(entry)?.rcno;
    return itemNumber ? `#${itemNumber}` : '';
  }
  return quantitiesByName.value.get(entry.cdesc)?.toFixed(0) ?? '';
}

/** Unlike the totals (`shouldShowVolumes`), the catalogue also shows volumes if the office has set nothing. */
export const isVolumeShown = (): boolean =>
  inventoryState.isPhone || inventoryState.mode === 'E' || !getSetting('InventoryShowVolumeAct').value.includes('No');

const activeItemWithVolume = computed(() => {
  const item = inventoryItems.get(activeItem.id);
  return item && !isVoided(item) ? item : undefined;
});
const keyOfActiveItem = computed(() => activeItemWithVolume.value && catalogueKeyOfItem(activeItemWithVolume.value));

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

/** A tap on the volume in the catalogue makes the selected item larger. */
export const canIncreaseVolume = (): boolean =>
  getSetting('InventoryVolumeInc').value !== '0' && !preferredWeightUnit();

/** Returns undefined if the selected item was added from another entry. */
export const createVolumeCommand = (entry: CatalogueEntry): Command | undefined =>
  catalogueKeyOfEntry(entry) === keyOfActiveItem.value
    ? { text: formatCatalogueVolume(entry), allowsDoubleTap: true, run: () => itemActions.addVolumeInc(activeItem.id) }
    : undefined;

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
