import { computed } from '@preact/signals-core';
import type { NoteColumn } from '#core/condition/condition';
import type { DiaryCheckResult } from '#database/rows';
import { isDelivery, isDeliveryName } from '#records/diary/entryKind';
import { checkResultColumns, columnsOfCheck } from '#records/items/checks/checkColumns';
import { summarizeAppointmentChecks } from '#records/items/checks/checkCounts';
import { labelOf } from '#records/items/labels';
import { createState, current } from '#session/current';
import type { CheckOffItem } from './line';
import { artworkKey, type CheckOffData } from './reading';
import { activeDiaryEntryId, checkOffSettings, checkOffState, currentDiaryEntryId } from './screen';

/*
 * The settings of the office (`checkOffSettings`) decide when an item is ticked. The first one that is on counts:
 *
 * | Setting                 | `isChecked` is true if the item was found …                     |
 * | ----------------------- | --------------------------------------------------------------- |
 * | `hasCheckPerDiaryEntry` | at the active diary entry                                       |
 * | `hasParallelChecks`     | in any check of the job. Then it can't be ticked in another one |
 * | neither                 | in the current check of the job                                 |
 */

export const emptyCheckOffData = (): CheckOffData => ({
  items: [],
  labelOf,
  diaryEntryResults: [],
  artworkLocations: new Map(),
});

/** A tick is shown here before it is stored. */
export const checkOffData = createState(emptyCheckOffData());

const activeResultsByItem = computed(() => {
  const activeEntryId = activeDiaryEntryId();
  const resultsByItem = new Map<string, DiaryCheckResult[]>();
  for (const resultRow of checkOffData.diaryEntryResults) {
    const { clcustid: itemId, clcredid: entryId } = resultRow;
    if (entryId === activeEntryId) resultsByItem.set(itemId, [...(resultsByItem.get(itemId) ?? []), resultRow]);
  }
  return resultsByItem;
});

export const diaryEntryResultsOf = ({ riid: itemId }: CheckOffItem): DiaryCheckResult[] =>
  activeResultsByItem.value.get(itemId) ?? [];

export const activeDiaryEntryCheck = computed(() =>
  summarizeAppointmentChecks(checkOffData.diaryEntryResults).find((check) => check.checkDiary === activeDiaryEntryId()),
);

/**
 * Returns "Y" if the crew has found the item in the current check, "N" if not yet, or the letter of a problem, such as
 * "M" for missing. The result is empty if the item doesn't belong to the check.
 *
 * The function is a computed signal, so that its preparation is done once and not for each of thousands of items.
 */
export const checkResultOf = computed((): ((line: CheckOffItem) => string) => {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) {
    const { result: resultColumn } = columnsOfCheck(checkOffState.checkNumber);
    return (item) => item[resultColumn] || 'N';
  }
  const resultsByItem = activeResultsByItem.value;
  return ({ riid: itemId }) => {
    const results = resultsByItem.get(itemId);
    return results ? results[0]?.clcheckedoff || 'N' : '';
  };
});

export const isTickedInCurrentCheck = (line: CheckOffItem): boolean => checkResultOf.value(line) === 'Y';

/** Returns 0 if the item isn't ticked in any check. */
export const firstCheckNumber = (line: CheckOffItem): number =>
  checkResultColumns.findIndex((resultColumn) => line[resultColumn] === 'Y') + 1;

const isLimitedToOneCheck = (): boolean =>
  checkOffSettings.hasParallelChecks() && !checkOffSettings.hasCheckPerDiaryEntry();

export const isChecked = (line: CheckOffItem): boolean =>
  isLimitedToOneCheck() ? firstCheckNumber(line) > 0 : isTickedInCurrentCheck(line);

/** Returns false if an item can be ticked in several checks. */
export function isTickedInOtherCheck(line: CheckOffItem): boolean {
  const tickedCheck = firstCheckNumber(line);
  return isLimitedToOneCheck() && tickedCheck > 0 && tickedCheck !== checkOffState.checkNumber;
}

export const isLeftToCheck = (line: CheckOffItem): boolean => !!checkResultOf.value(line) && !isChecked(line);

export const isCheckAtDestination = computed((): boolean => {
  if (!checkOffSettings.hasCheckPerDiaryEntry()) {
    const checkName = checkOffState.checkNames[checkOffState.checkNumber - 1] ?? '';
    return isDeliveryName(checkName) || isDelivery(current.diary);
  }
  // The crew may be ticking items for another diary entry (active) than the one at which they are working (current).
  const isCurrentEntry = activeDiaryEntryId() === currentDiaryEntryId();
  return isCurrentEntry ? isDelivery(current.diary) : isDeliveryName(activeDiaryEntryCheck.value?.checkDiaryType ?? '');
});

/**
 * The button "Condition" on a tile edits this column. If each diary entry has its own check, all checks share one
 * comment column. Therefore a delivery uses the column for the condition on arrival.
 */
export function conditionNoteColumn(): NoteColumn {
  const hasSharedComment = checkOffSettings.hasCheckPerDiaryEntry();
  return hasSharedComment && isCheckAtDestination.value
    ? 'rccurrentcondition'
    : (columnsOfCheck(checkOffState.checkNumber).comment as NoteColumn);
}

export function locationOf(line: CheckOffItem): string {
  const { rclocation: location, rctype: type, inid: objectCode } = line;
  if (!checkOffState.isFineArt) return location;
  if (checkOffSettings.hasCheckPerDiaryEntry())
    return (isChecked(line) && activeDiaryEntryCheck.value?.checkLocation) || '';
  return location || (checkOffData.artworkLocations.get(artworkKey(type, objectCode)) ?? '');
}
