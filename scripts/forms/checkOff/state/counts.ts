import { computed } from '@preact/signals-core';
import { isCheckable, summarizeAppointmentChecks, summarizeChecks } from '#records/items/checks/checkCounts';
import { checkOffData, checkResultOf } from './checkResults';
import type { CheckOffItem } from './line';
import { checkOffSettings, checkOffState, tileGroupColumn } from './screen';

/**
 * Whether an item goes to the destination that the user has selected on the check-off page. Without a selection, this
 * is true for all items.
 */
export const hasSelectedDestination = ({ rcto: destination }: CheckOffItem): boolean =>
  checkOffState.selectedDestination === undefined || destination === checkOffState.selectedDestination;

/**
 * The items that are counted on the check-off page: all items for the selected destination. Items are also counted if
 * they are hidden because they are ticked already, or because the user has typed another number.
 */
export const itemsForSelectedDestination = computed(() => checkOffData.items.filter(hasSelectedDestination));

/**
 * The progress of each inventory check. It is counted from the items after each change, so that it always matches the
 * tiles on the page.
 */
export const checkSummaries = computed(() => {
  if (!checkOffSettings.hasCheckPerDiaryEntry())
    return summarizeChecks(itemsForSelectedDestination.value, checkOffState.checkNames);
  const countedItemIds = new Set(itemsForSelectedDestination.value.map(({ riid: itemId }) => itemId));
  const countedResults = checkOffData.diaryEntryResults.filter(({ clcustid: itemId }) => countedItemIds.has(itemId));
  return summarizeAppointmentChecks(countedResults);
});

/**
 * For each group of tiles on the check-off page, such as the items in one container: how many items are ticked in the
 * current check (`count`), and how many there are (`total`). The headers of the groups show these numbers.
 */
export const tileGroupCounts = computed(() => {
  const groupColumn = tileGroupColumn();
  const resultOf = checkResultOf.value;
  const countsByGroup = new Map<string, { count: number; total: number }>();
  for (const item of itemsForSelectedDestination.value) {
    // The result is empty if the item doesn't belong to the current check.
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
