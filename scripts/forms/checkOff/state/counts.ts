import { computed } from '@preact/signals-core';
import { isCheckable, summarizeChecks, summarizeEntryChecks } from '#records/items/checks/checkCounts';
import { checkOffData, checkResultOf } from './checkResults';
import type { CheckOffLine } from './line';
import { checkOffSettings, checkOffState, tileGroupColumn } from './screen';

export const hasChosenMethod = ({ rcto }: CheckOffLine): boolean =>
  checkOffState.method === undefined || rcto === checkOffState.method;

/** Lines count although they are checked and hidden, or not the one whose number is typed. */
export const linesOfMethod = computed(() => checkOffData.lines.filter(hasChosenMethod));

/** Counted anew from the lines after each change, so the figures can't part from the tiles. */
export const checkOffSummary = computed(() => {
  if (!checkOffSettings.isPerEntry()) return summarizeChecks(linesOfMethod.value, checkOffState.checkNames);
  const ids = new Set(linesOfMethod.value.map(({ riid }) => riid));
  return summarizeEntryChecks(checkOffData.entryTicks.filter(({ clcustid }) => ids.has(clcustid)));
});

/** How far the current check has come under each header. */
export const groupCounts = computed(() => {
  const [column, letter] = [tileGroupColumn(), checkResultOf.value];
  const groups = new Map<string, { count: number; total: number }>();
  for (const line of linesOfMethod.value) {
    const state = isCheckable(line) && letter(line);
    if (!state) continue;
    const group = groups.get(line[column]) ?? { count: 0, total: 0 };
    if (!group.total++) groups.set(line[column], group);
    if (state === 'Y') group.count++;
  }
  return groups;
});
