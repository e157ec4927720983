import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting, isSettingOn } from '#session/codes';
import { preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { type InventoryItem, isCalculatedMaterial, isFurnitureOrPacking, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import {
  calculateInventoryTotals,
  createEmptySum,
  type InventoryTotals,
  largestFirst,
  type Sum,
  shortenDestination,
} from './sums';

/** The totals of all estimated or all actual items of the job, depending on which of them the screen shows. */
export const inventoryTotals: ReadonlySignal<InventoryTotals> = computed(() => {
  const { isAssetJob, mode } = inventoryState;
  const isCounted = (item: InventoryItem) =>
    (isAssetJob ? item.rctype === 'Object' : isFurnitureOrPacking(item)) &&
    modeOf(item) === mode &&
    !isCalculatedMaterial(item);
  const { all, dests, rooms } = calculateInventoryTotals(inventoryItems.all().filter(isCounted));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/**
 * Returns the total that the inventory list shows above a group of items: that of a destination (the column `rcto`) or
 * of a room (`rcroom`). Without a column, the list has only one group, so this is the total of all items.
 */
export function getGroupSum(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = inventoryTotals.value;
  if (!column) return all;
  const isDestination = column === 'rcto';
  const sums = isDestination ? dests : rooms;
  const name = isDestination ? shortenDestination(value) : value;
  return sums.find((sum) => sum.name === name) ?? createEmptySum();
}

/** Returns the unit of the totals, such as "Kgs" or "Meters". */
export const getWeightOrVolumeUnit = (): string =>
  preferredWeightUnit() ?? (getSetting('UserVolume').value || volumeUnit());

/** Returns the total weight if the user prefers weights, and otherwise the total volume. */
export function formatSum({ vol, kgs, lbs }: Sum): string {
  return strings.num({ Kgs: kgs, Lbs: lbs, Volume: vol }[preferredWeightUnit() ?? 'Volume'].toFixed(2));
}

/**
 * Whether the totals include volumes. Some offices hide them for actual items, because packers only need the numbers.
 */
export const shouldShowVolumes = (): boolean => inventoryState.mode === 'E' || isSettingOn('InventoryShowVolumeAct');
