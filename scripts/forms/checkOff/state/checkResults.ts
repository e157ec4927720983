import { computed } from '@preact/signals-core';
import type { NoteColumn } from '#core/condition/condition';
import type { Claimentity } from '#database/rows';
import { isDelivery, isDeliveryName } from '#records/diary/entryKind';
import { columnsOfCheck, resultColumns } from '#records/items/checks/checkColumns';
import { summarizeEntryChecks } from '#records/items/checks/checkCounts';
import { labelOf } from '#records/items/labels';
import { createState, current } from '#session/current';
import type { CheckOffLine } from './line';
import { artworkKey, type CheckOffData } from './reading';
import { activeEntryId, checkOffSettings, checkOffState, currentEntryId } from './screen';

export const emptyCheckOffData = (): CheckOffData => ({
  lines: [],
  labelOf,
  entryTicks: [],
  artworkLocations: new Map(),
});

/** The job's lines as the user sees them: a tick stands here before it is stored. */
export const checkOffData = createState(emptyCheckOffData());

const rowsByLine = computed(() => {
  const [ddid, rows] = [activeEntryId(), new Map<string, Claimentity[]>()];
  for (const row of checkOffData.entryTicks) {
    if (row.clcredid === ddid) rows.set(row.clcustid, [...(rows.get(row.clcustid) ?? []), row]);
  }
  return rows;
});

/** The line's rows in the diary entry's check. */
export const entryTicksOf = ({ riid }: CheckOffLine): Claimentity[] => rowsByLine.value.get(riid) ?? [];

/** The diary entry's check, over all its lines. */
export const activeEntryCheck = computed(() =>
  summarizeEntryChecks(checkOffData.entryTicks).find((check) => check.checkDiary === activeEntryId()),
);

/** Reads a line's letter in the current check; "" where it can't be checked. Made once, it serves thousands of lines. */
export const checkResultOf = computed((): ((line: CheckOffLine) => string) => {
  if (!checkOffSettings.isPerEntry()) {
    const { result } = columnsOfCheck(checkOffState.num);
    return (line) => line[result] || 'N';
  }
  const rows = rowsByLine.value;
  return ({ riid }) => (rows.has(riid) ? rows.get(riid)?.[0]?.clcheckedoff || 'N' : '');
});

/** Whether the current check has the line. */
export const isTickedInCurrentCheck = (line: CheckOffLine): boolean => checkResultOf.value(line) === 'Y';

/** The first check that has the line; 0 for none. */
export const firstCheckNumber = (line: CheckOffLine): number => resultColumns.findIndex((off) => line[off] === 'Y') + 1;

/** With several checks at once, a line belongs to the first that has it. */
const hasOneCheck = (): boolean => checkOffSettings.hasParallelChecks() && !checkOffSettings.isPerEntry();

/** Whether the current check has the line, or with several at once any of them. */
export const isChecked = (line: CheckOffLine): boolean =>
  hasOneCheck() ? firstCheckNumber(line) > 0 : isTickedInCurrentCheck(line);

/** With several checks at once: another one has the piece. */
export const isInOtherCheck = (line: CheckOffLine): boolean =>
  hasOneCheck() && ![0, checkOffState.num].includes(firstCheckNumber(line));

/** Whether the current check still waits for the piece. */
export const isLeftToCheck = (line: CheckOffLine): boolean => !!checkResultOf.value(line) && !isChecked(line);

/** Whether the goods arrive at the check at work. Where it doesn't say so itself, the current visit does. */
export const isArrival = computed((): boolean => {
  if (!checkOffSettings.isPerEntry())
    return isDeliveryName(checkOffState.checkNames[checkOffState.num - 1] ?? '') || isDelivery(current.diary);
  const isCurrent = activeEntryId() === currentEntryId();
  return isCurrent ? isDelivery(current.diary) : isDeliveryName(activeEntryCheck.value?.checkDiaryType ?? '');
});

/**
 * Where a tile notes what the crew sees of the piece: in the comment of the check. All visits share one, so a delivery that is a
 * check of its own notes with the piece how it has arrived.
 */
export const noteColumn = (): NoteColumn =>
  checkOffSettings.isPerEntry() && isArrival.value
    ? 'rccurrentcondition'
    : (columnsOfCheck(checkOffState.num).comment as NoteColumn);

/** Where the piece is, as far as the screen knows. */
export function locationOf(line: CheckOffLine): string {
  if (!checkOffState.isFineArt) return line.rclocation;
  if (checkOffSettings.isPerEntry()) return (isChecked(line) && activeEntryCheck.value?.checkLocation) || '';
  return line.rclocation || (checkOffData.artworkLocations.get(artworkKey(line.rctype, line.inid)) ?? '');
}
