import { computed } from '@preact/signals-core';
import type { NoteColumn } from '#core/condition/condition';
import type { Claimentity } from '#database/rows';
import { isDelivery, isDeliveryName } from '#records/diary/entryKind';
import { checkResultColumns, columnsOfCheck } from '#records/items/checks/checkColumns';
import { summarizeAppointmentChecks } from '#records/items/checks/checkCounts';
import { labelOf } from '#records/items/labels';
import { createState, current } from '#session/current';
import type { CheckOffLine } from './line';
import { artworkKey, type CheckOffData } from './reading';
import { activeDiaryEntryId, checkOffSettings, checkOffState, currentDiaryEntryId } from './screen';

export const emptyCheckOffData = (): CheckOffData => ({
  lines: [],
  labelOf,
  diaryEntryTicks: [],
  artworkLocations: new Map(),
});

/** The items of the job as the user sees them. A tick is shown here before it is stored. */
export const checkOffData = createState(emptyCheckOffData());

/** The ticks of the active diary entry, by the id of their line. */
const activeTicksByLine = computed(() => {
  const entryId = activeDiaryEntryId();
  const ticksByLine = new Map<string, Claimentity[]>();
  for (const tick of checkOffData.diaryEntryTicks) {
    const lineId = tick.clcustid;
    if (tick.clcredid === entryId) ticksByLine.set(lineId, [...(ticksByLine.get(lineId) ?? []), tick]);
  }
  return ticksByLine;
});

/** Returns the rows that hold the result of a line at the active diary entry. */
export const diaryEntryTicksOf = ({ riid: lineId }: CheckOffLine): Claimentity[] =>
  activeTicksByLine.value.get(lineId) ?? [];

/** The summary of the active diary entry's check, if each diary entry is a check of its own. */
export const activeDiaryEntryCheck = computed(() =>
  summarizeAppointmentChecks(checkOffData.diaryEntryTicks).find((check) => check.checkDiary === activeDiaryEntryId()),
);

/**
 * A function that returns the result of a line in the current check: "Y" if the item was found, "N" if not yet, or the
 * letter of a problem, such as "M" for missing. The result is empty if the line doesn't belong to the check.
 *
 * This is a computed function, so that its preparation is done once for thousands of lines.
 */
export const checkResultOf = computed((): ((line: CheckOffLine) => string) => {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) {
    const { result: resultColumn } = columnsOfCheck(checkOffState.checkNumber);
    return (line) => line[resultColumn] || 'N';
  }
  const ticksByLine = activeTicksByLine.value;
  return ({ riid: lineId }) => (ticksByLine.has(lineId) ? ticksByLine.get(lineId)?.[0]?.clcheckedoff || 'N' : '');
});

export const isTickedInCurrentCheck = (line: CheckOffLine): boolean => checkResultOf.value(line) === 'Y';

/** Returns the number of the first check in which the line is ticked, or 0 if there is none. */
export const firstCheckNumber = (line: CheckOffLine): number =>
  checkResultColumns.findIndex((resultColumn) => line[resultColumn] === 'Y') + 1;

/**
 * Whether a line can be ticked in only one of the job's checks. This is so if the company works on several in parallel.
 */
const isLimitedToOneCheck = (): boolean =>
  checkOffSettings.hasParallelChecks() && !checkOffSettings.hasCheckPerDiaryEntry();

/** Whether the line is ticked in the current check, or in any check if a line can be ticked in only one. */
export const isChecked = (line: CheckOffLine): boolean =>
  isLimitedToOneCheck() ? firstCheckNumber(line) > 0 : isTickedInCurrentCheck(line);

/** Whether the line can be ticked in only one check, and that is not the current one. */
export const isTickedInOtherCheck = (line: CheckOffLine): boolean =>
  isLimitedToOneCheck() && ![0, checkOffState.checkNumber].includes(firstCheckNumber(line));

/** Whether the line belongs to the current check and still has to be ticked. */
export const isLeftToCheck = (line: CheckOffLine): boolean => !!checkResultOf.value(line) && !isChecked(line);

/**
 * Whether the current check takes place where the goods arrive. That depends on its name, such as "Delivery", or on the
 * diary entry at which the crew is working.
 */
export const isCheckAtDestination = computed((): boolean => {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) {
    const checkName = checkOffState.checkNames[checkOffState.checkNumber - 1] ?? '';
    return isDeliveryName(checkName) || isDelivery(current.diary);
  }
  const isCurrentEntry = activeDiaryEntryId() === currentDiaryEntryId();
  return isCurrentEntry ? isDelivery(current.diary) : isDeliveryName(activeDiaryEntryCheck.value?.checkDiaryType ?? '');
});

/**
 * Returns the column in which the "Condition" button of a tile notes the condition of the item. Normally this is the
 * comment of the current check. If each diary entry is a check of its own, all entries share one comment. So a delivery
 * uses the column for the condition on arrival.
 */
export const conditionNoteColumn = (): NoteColumn =>
  checkOffSettings.hasCheckPerDiaryEntry() && isCheckAtDestination.value
    ? 'rccurrentcondition'
    : (columnsOfCheck(checkOffState.checkNumber).comment as NoteColumn);

/** Returns the location of an item, or an empty text if the screen doesn't know it. */
export function locationOf(line: CheckOffLine): string {
  if (!checkOffState.isFineArt) return line.rclocation;
  if (checkOffSettings.hasCheckPerDiaryEntry())
    return (isChecked(line) && activeDiaryEntryCheck.value?.checkLocation) || '';
  return line.rclocation || (checkOffData.artworkLocations.get(artworkKey(line.rctype, line.inid)) ?? '');
}
