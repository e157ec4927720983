import { computed, type ReadonlySignal } from '@preact/signals-core';
import { volumeUnit } from '#core/summary/jobValues';
import { getSetting, isYes } from '#session/codes';
import { shownWeight } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { isGoods, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { screen } from '../state/screen';
import { largestFirst, nothing, type Sum, type Summary, shortDest, summarize } from './sums';

/** The sums over the job's lines in the screen's mode, whichever room the list shows. */
export const summary: ReadonlySignal<Summary> = computed(() => {
  const { isAssets, mode } = screen;
  const counts = (line: Line) =>
    (isAssets ? line.rctype === 'Object' : isGoods(line)) && modeOf(line) === mode && line.rcautocreate !== 'Y';
  const { all, dests, rooms } = summarize(lines.all().filter(counts));
  return { all, dests: largestFirst(dests), rooms: largestFirst(rooms) };
});

/** What stands above a group of the list: the sum of that room or destination in the whole job, or of all. */
export function sumOfGroup(column: '' | 'rcto' | 'rcroom', value: string): Sum {
  const { all, dests, rooms } = summary.value;
  if (!column) return all;
  const [entries, name] = column === 'rcto' ? [dests, shortDest(value)] : [rooms, value];
  return entries.find((entry) => entry.name === name) ?? nothing();
}

export const figureUnit = (): string => shownWeight() ?? (getSetting('UserVolume').value || volumeUnit());

/** The volume or weight of a sum, as the user reads it. */
export function figureOf({ vol, kgs, lbs }: Sum): string {
  return strings.num({ Kgs: kgs, Lbs: lbs, Volume: vol }[shownWeight() ?? 'Volume'].toFixed(2));
}

/** A crew that only numbers pieces has no use for volumes. */
export const showsFigures = (): boolean => screen.mode === 'E' || isYes('InventoryShowVolumeAct');
