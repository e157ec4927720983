import { computed } from '@preact/signals-core';
import type { NoteColumn } from '#core/condition/condition';
import type { Claimentity } from '#database/rows';
import { isDelivery, meansDelivery } from '#records/diary/visitKind';
import { letterColumns, markColumns } from '#records/items/checks/checkColumns';
import { countVisits } from '#records/items/checks/checkCounts';
import { labelOf } from '#records/items/labels';
import { current, drawable } from '#session/current';
import type { Line } from './line';
import { placeKey, type Stock } from './reading';
import { checkEntry, currentEntry, screen, uses } from './screen';

export const emptyStock = (): Stock => ({ lines: [], labelOf, visits: [], places: new Map() });

/** The job's lines as the user sees them: a tick stands here before it is stored. */
export const stock = drawable(emptyStock());

const rowsByLine = computed(() => {
  const [ddid, rows] = [checkEntry(), new Map<string, Claimentity[]>()];
  for (const row of stock.visits) {
    if (row.clcredid === ddid) rows.set(row.clcustid, [...(rows.get(row.clcustid) ?? []), row]);
  }
  return rows;
});

/** The line's rows in the diary entry's check. */
export const visitRows = ({ riid }: Line): Claimentity[] => rowsByLine.value.get(riid) ?? [];

/** The diary entry's check, over all its lines. */
export const visitCheck = computed(() => countVisits(stock.visits).find((check) => check.checkDiary === checkEntry()));

/** Reads a line's letter in the current check; "" where it can't be checked. Made once, it serves thousands of lines. */
export const letterOf = computed((): ((line: Line) => string) => {
  if (!uses.visits()) {
    const { off } = markColumns(screen.num);
    return (line) => line[off] || 'N';
  }
  const rows = rowsByLine.value;
  return ({ riid }) => (rows.has(riid) ? rows.get(riid)?.[0]?.clcheckedoff || 'N' : '');
});

/** Whether the current check has the line. */
export const isTicked = (line: Line): boolean => letterOf.value(line) === 'Y';

/** The first check that has the line; 0 for none. */
export const firstCheckOf = (line: Line): number => letterColumns.findIndex((off) => line[off] === 'Y') + 1;

/** With several checks at once, a line belongs to the first that has it. */
const hasOneCheck = (): boolean => uses.severalChecks() && !uses.visits();

/** Whether the current check has the line, or with several at once any of them. */
export const isChecked = (line: Line): boolean => (hasOneCheck() ? firstCheckOf(line) > 0 : isTicked(line));

/** With several checks at once: another one has the piece. */
export const isElsewhere = (line: Line): boolean => hasOneCheck() && ![0, screen.num].includes(firstCheckOf(line));

/** Whether the current check still waits for the piece. */
export const isOpen = (line: Line): boolean => !!letterOf.value(line) && !isChecked(line);

/** Whether the goods arrive at the check at work. Where it doesn't say so itself, the current visit does. */
export const isArrival = computed((): boolean => {
  if (!uses.visits()) return meansDelivery(screen.names[screen.num - 1] ?? '') || isDelivery(current.diary);
  const isCurrent = checkEntry() === currentEntry();
  return isCurrent ? isDelivery(current.diary) : meansDelivery(visitCheck.value?.checkDiaryType ?? '');
});

/**
 * Where a tile notes what the crew sees of the piece: in the comment of the check. All visits share one, so a delivery that is a
 * check of its own notes with the piece how it has arrived.
 */
export const noteColumn = (): NoteColumn =>
  uses.visits() && isArrival.value ? 'rccurrentcondition' : (markColumns(screen.num).comment as NoteColumn);

/** Where the piece is, as far as the screen knows. */
export function locationOf(line: Line): string {
  if (!screen.isFineArt) return line.rclocation;
  if (uses.visits()) return (isChecked(line) && visitCheck.value?.checkLocation) || '';
  return line.rclocation || (stock.places.get(placeKey(line.rctype, line.inid)) ?? '');
}
