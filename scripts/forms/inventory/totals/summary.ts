import { computed, type ReadonlySignal } from '@preact/signals-core';
import { getSetting, isSettingOn } from '#session/codes';
import { preferredWeightUnit, volumeUnit } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { isFurnitureOrPacking, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { createEmptySum, largestFirst, type Sum, type Summary, shortenDestination, summarize } from './sums';

/** The sums over the job's lines in the screen's mode, whichever room the list shows. */
export const summary: ReadonlySignal<Summary> = computed(() => {
  const { isAssetJob, mode } = inventoryState;
  const counts = (line: Line) =>
    (isAssetJob ? line.rctype === 'Object' : isFurnitureOrPacking(line)) &&
    modeOf(line) === mode &&
    line.rcautocreate !== 'Y';
  const { all, dests, rooms } = summarize(lines.all().filter(counts));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/** What stands above a group of the list: the sum of that room or destination in the whole job, or of all. */
export function getGroupSum(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = summary.value;
  if (!column) return all;
  const [entries, name] = column === 'rcto' ? [dests, shortenDestination(value)] : [rooms, value];
  return entries.find((entry) => entry.name === name) ?? createEmptySum();
}

export const getWeightOrVolumeUnit = (): string =>
  preferredWeightUnit() ?? (getSetting('UserVolume').value || volumeUnit());

/** The volume or weight of a sum, as the user reads it. */
export function formatSum({ vol, kgs, lbs }: Sum): string {
  return strings.num({ Kgs: kgs, Lbs: lbs, Volume: vol }[preferredWeightUnit() ?? 'Volume'].toFixed(2));
}

/** A crew that only numbers pieces has no use for volumes. */
export const shouldShowVolumes = (): boolean => inventoryState.mode === 'E' || isSettingOn('InventoryShowVolumeAct');
