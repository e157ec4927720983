import { computed } from '@preact/signals-core';
import { countChecks, countVisits, isToCheck } from '#records/items/checks/checkCounts';
import type { Line } from './line';
import { letterOf, stock } from './marks';
import { groupColumn, screen, uses } from './screen';

export const isOfMethod = ({ rcto }: Line): boolean => screen.method === undefined || rcto === screen.method;

/** Lines count although they are checked and hidden, or not the one whose number is typed. */
export const picked = computed(() => stock.lines.filter(isOfMethod));

/** Counted anew from the lines after each change, so the figures can't part from the tiles. */
export const summary = computed(() => {
  if (!uses.visits()) return countChecks(picked.value, screen.names);
  const ids = new Set(picked.value.map(({ riid }) => riid));
  return countVisits(stock.visits.filter(({ clcustid }) => ids.has(clcustid)));
});

/** How far the current check has come under each header. */
export const groupCounts = computed(() => {
  const [column, letter] = [groupColumn(), letterOf.value];
  const groups = new Map<string, { count: number; total: number }>();
  for (const line of picked.value) {
    const state = isToCheck(line) && letter(line);
    if (!state) continue;
    const group = groups.get(line[column]) ?? { count: 0, total: 0 };
    if (!group.total++) groups.set(line[column], group);
    if (state === 'Y') group.count++;
  }
  return groups;
});
