import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting, isSettingOn } from '#session/codes';
import { preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { isCalculatedMaterial, isFurnitureOrPacking, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { createEmptySum, largestFirst, type Sum, type Summary, shortenDestination, summarize } from './sums';

/** The totals of the job's estimated or actual items, whichever the screen shows. They include all rooms. */
export const summary: ReadonlySignal<Summary> = computed(() => {
  const { isAssetJob, mode } = inventoryState;
  const isCounted = (line: Line) =>
    (isAssetJob ? line.rctype === 'Object' : isFurnitureOrPacking(line)) &&
    modeOf(line) === mode &&
    !isCalculatedMaterial(line);
  const { all, dests, rooms } = summarize(lines.all().filter(isCounted));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/**
 * Returns the total in the header of a group of the list. It is that of the destination (`rcto`) or room (`rcroom`) in
 * the whole job. Without a column, it is the total of all items.
 */
export function getGroupSum(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = summary.value;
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
