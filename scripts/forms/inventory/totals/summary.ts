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

export const inventoryTotals: ReadonlySignal<InventoryTotals> = computed(() => {
  const { isAssetJob, mode } = inventoryState;
  const isCounted = (item: InventoryItem) =>
    (isAssetJob ? item.rctype === 'Object' : isFurnitureOrPacking(item)) &&
    modeOf(item) === mode &&
    !isCalculatedMaterial(item);
  const { all, dests, rooms } = calculateInventoryTotals(inventoryItems.all().filter(isCounted));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/** Without a column, the list has only one group with all items. */
export function getGroupSum(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = inventoryTotals.value;
  if (!column) return all;
  const isDestination = column === 'rcto';
  const sums = isDestination ? dests : rooms;
  const name = isDestination ? shortenDestination(value) : value;
  return sums.find((sum) => sum.name === name) ?? createEmptySum();
}

export const getWeightOrVolumeUnit = (): string =>
  preferredWeightUnit() ?? (getSetting('UserVolume').value || volumeUnit());

export function formatSum({ vol, kgs, lbs }: Sum): string {
  return strings.num({ Kgs: kgs, Lbs: lbs, Volume: vol }[preferredWeightUnit() ?? 'Volume'].toFixed(2));
}

/** Some offices hide the volumes of actual items, because packers only need the numbers. */
export const shouldShowVolumes = (): boolean => inventoryState.mode === 'E' || isSettingOn('InventoryShowVolumeAct');
