import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting, isSettingOn } from '#session/codes';
import { preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { type InventoryLine, isCalculatedMaterial, isFurnitureOrPacking, modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';
import {
  calculateInventoryTotals,
  createEmptySum,
  type InventoryTotals,
  largestFirst,
  type Sum,
  shortenDestination,
} from './sums';

/** The totals of the job's estimated or actual items, whichever the screen shows. They include all rooms. */
export const inventoryTotals: ReadonlySignal<InventoryTotals> = computed(() => {
  const { isAssetJob, mode } = inventoryState;
  const isCounted = (line: InventoryLine) =>
    (isAssetJob ? line.rctype === 'Object' : isFurnitureOrPacking(line)) &&
    modeOf(line) === mode &&
    !isCalculatedMaterial(line);
  const { all, dests, rooms } = calculateInventoryTotals(inventoryLines.all().filter(isCounted));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/**
 * Returns the total in the header of a group of the list. It is that of the destination (`rcto`) or room (`rcroom`) in
 * the whole job. Without a column, it is the total of all items.
 */
export function getGroupSum(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = inventoryTotals.value;
  if (!column) return all;
  const sums = column === 'rcto' ? dests : rooms;
  const name = column === 'rcto' ? shortenDestination(value) : value;
  return sums.find((sum) => sum.name === name) ?? createEmptySum();
}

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
