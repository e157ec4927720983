import { computed } from '@preact/signals-core';
import { countChecks, countVisits, isCounted } from '#records/items/checks/checkCounts';
import type { Line } from './line';
import { letterOf, stock } from './marks';
import { groupColumn, screen, uses } from './screen';

/** Tells the lines that the method and the number pad leave. */
export const isPicked = computed(() => {
  const { method, numberPick } = screen;
  return (line: Line) => (method === undefined || line.rcto === method) && (!numberPick || line.rcno === numberPick);
});

/** Checked lines count although they are hidden. */
export const picked = computed(() => stock.lines.filter(isPicked.value));

/** Counted anew from the lines after each change, so the figures can't part from the tiles. */
export const summary = computed(() => {
  if (!uses.visits()) return countChecks(picked.value, screen.names);
  const ids = new Set(picked.value.map(({ riid }) => riid));
  return countVisits(stock.visits.filter(({ clcustid }) => ids.has(clcustid)));
});

/** The name of the last check once it has an answer for each piece: whoever goes on has to begin another. */
export const finishedCheck = computed((): string => {
  const [check, next] = countChecks(stock.lines, screen.names).slice(screen.num - 1);
  if (uses.visits() || !check || next) return '';
  const { checkYes, checkMissing, checkNotDelivered, checkNotCollected, checkTotal } = check;
  const answered = checkYes + checkMissing + checkNotDelivered + checkNotCollected;
  return answered > 0 && answered === checkTotal ? check.checkType : '';
});

/** How far the current check has come under each header. */
export const groupCounts = computed(() => {
  const [column, letter] = [groupColumn(), letterOf.value];
  const groups = new Map<string, { count: number; total: number }>();
  for (const line of picked.value) {
    const state = isCounted(line) && letter(line);
    if (!state) continue;
    const group = groups.get(line[column]) ?? { count: 0, total: 0 };
    if (!group.total++) groups.set(line[column], group);
    if (state === 'Y') group.count++;
  }
  return groups;
});
