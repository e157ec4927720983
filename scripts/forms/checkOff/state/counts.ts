import { computed } from '@preact/signals-core';
import { isCheckable, summarizeAppointmentChecks, summarizeChecks } from '#records/items/checks/checkCounts';
import { checkOffData, checkResultOf } from './checkResults';
import type { CheckOffItem } from './line';
import { checkOffSettings, checkOffState, tileGroupColumn } from './screen';

export const hasSelectedDestination = ({ rcto: destination }: CheckOffItem): boolean =>
  checkOffState.selectedDestination === undefined || destination === checkOffState.selectedDestination;

/** Includes items whose tiles are hidden, because they are counted, too. */
export const itemsForSelectedDestination = computed(() => checkOffData.items.filter(hasSelectedDestination));

export const checkSummaries = computed(() => {
  if (!checkOffSettings.hasCheckPerDiaryEntry())
    return summarizeChecks(itemsForSelectedDestination.value, checkOffState.checkNames);
  const countedItemIds = new Set(itemsForSelectedDestination.value.map(({ riid: itemId }) => itemId));
  const countedResults = checkOffData.diaryEntryResults.filter(({ clcustid: itemId }) => countedItemIds.has(itemId));
  return summarizeAppointmentChecks(countedResults);
});

/** `count` is the number of ticked items in the group. */
export const tileGroupCounts = computed(() => {
  const groupColumn = tileGroupColumn();
  const resultOf = checkResultOf.value;
  const countsByGroup = new Map<string, { count: number; total: number }>();
  for (const item of itemsForSelectedDestination.value) {
    const result = isCheckable(item) && resultOf(item);
    if (!result) continue;
    const group = item[groupColumn];
    const counts = countsByGroup.get(group) ?? { count: 0, total: 0 };
    countsByGroup.set(group, counts);
    counts.total++;
    const isTicked = result === 'Y';
    if (isTicked) counts.count++;
  }
  return countsByGroup;
});
