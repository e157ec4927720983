import { computed } from '@preact/signals-core';
import { isCheckable, summarizeAppointmentChecks, summarizeChecks } from '#records/items/checks/checkCounts';
import { checkOffData, checkResultOf } from './checkResults';
import type { CheckOffLine } from './line';
import { checkOffSettings, checkOffState, tileGroupColumn } from './screen';

/**
 * Whether the line goes to the destination that the user has selected. Without a selection, this is true for all lines.
 */
export const hasSelectedDestination = ({ rcto: destination }: CheckOffLine): boolean =>
  checkOffState.selectedDestination === undefined || destination === checkOffState.selectedDestination;

/**
 * The lines that are counted. Only the selected destination matters here. Lines are also counted if they are hidden
 * because they are checked, or because the user has typed another number.
 */
export const linesForSelectedDestination = computed(() => checkOffData.lines.filter(hasSelectedDestination));

/**
 * How far each check has come. This is counted from the lines after each change, so that it always matches the tiles.
 */
export const checkSummaries = computed(() => {
  if (!checkOffSettings.hasCheckPerDiaryEntry())
    return summarizeChecks(linesForSelectedDestination.value, checkOffState.checkNames);
  const lineIds = new Set(linesForSelectedDestination.value.map(({ riid }) => riid));
  return summarizeAppointmentChecks(checkOffData.diaryEntryTicks.filter(({ clcustid: lineId }) => lineIds.has(lineId)));
});

/**
 * For the header of each group of tiles: how many of its items are ticked in the current check (`count`), and the
 * total.
 */
export const tileGroupCounts = computed(() => {
  const groupColumn = tileGroupColumn();
  const resultOf = checkResultOf.value;
  const countsByGroup = new Map<string, { count: number; total: number }>();
  for (const line of linesForSelectedDestination.value) {
    const result = isCheckable(line) && resultOf(line);
    if (!result) continue;
    const counts = countsByGroup.get(line[groupColumn]) ?? { count: 0, total: 0 };
    countsByGroup.set(line[groupColumn], counts);
    counts.total++;
    if (result === 'Y') counts.count++;
  }
  return countsByGroup;
});
