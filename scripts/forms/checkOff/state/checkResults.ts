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

export const emptyCheckOffData = (): CheckOffData => ({
  items: [],
  labelOf,
  diaryEntryResults: [],
  artworkLocations: new Map(),
});

/** The items of the job as the user sees them. A tick is shown here before it is stored. */
export const checkOffData = createState(emptyCheckOffData());

/** The results of the items at the active diary entry, by the ID of the item. */
const activeResultsByItem = computed(() => {
  const activeEntryId = activeDiaryEntryId();
  const resultsByItem = new Map<string, DiaryCheckResult[]>();
  for (const resultRow of checkOffData.diaryEntryResults) {
    const { clcustid: itemId, clcredid: entryId } = resultRow;
    if (entryId === activeEntryId) resultsByItem.set(itemId, [...(resultsByItem.get(itemId) ?? []), resultRow]);
  }
  return resultsByItem;
});

/** Returns the rows that hold the result of an item at the active diary entry. */
export const diaryEntryResultsOf = ({ riid: itemId }: CheckOffItem): DiaryCheckResult[] =>
  activeResultsByItem.value.get(itemId) ?? [];

/** The progress of the check at the active diary entry, if each diary entry has its own check. */
export const activeDiaryEntryCheck = computed(() =>
  summarizeAppointmentChecks(checkOffData.diaryEntryResults).find((check) => check.checkDiary === activeDiaryEntryId()),
);

/**
 * A function that returns the result of an item in the current inventory check, such as "Loading": "Y" if the crew has
 * found the item, "N" if not yet, or the letter of a problem, such as "M" for missing. The result is empty if the item
 * doesn't belong to the check.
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

/** Whether the crew has found the item in the current inventory check, such as "Loading". */
export const isTickedInCurrentCheck = (line: CheckOffItem): boolean => checkResultOf.value(line) === 'Y';

/** Returns the number of the first inventory check in which the item is ticked, or 0 if there is none. */
export const firstCheckNumber = (line: CheckOffItem): number =>
  checkResultColumns.findIndex((resultColumn) => line[resultColumn] === 'Y') + 1;

/**
 * Whether an item can be ticked in only one of the job's inventory checks. This is the case if the company does several
 * checks in parallel, but not a separate check for each diary entry.
 */
const isLimitedToOneCheck = (): boolean =>
  checkOffSettings.hasParallelChecks() && !checkOffSettings.hasCheckPerDiaryEntry();

/** Whether an item is ticked: in the current inventory check or, if it can be ticked in only one, in any check. */
export const isChecked = (line: CheckOffItem): boolean =>
  isLimitedToOneCheck() ? firstCheckNumber(line) > 0 : isTickedInCurrentCheck(line);

/** Whether an item can't be ticked in the current inventory check, because it is ticked in another one already. */
export function isTickedInOtherCheck(line: CheckOffItem): boolean {
  const tickedCheck = firstCheckNumber(line);
  return isLimitedToOneCheck() && tickedCheck > 0 && tickedCheck !== checkOffState.checkNumber;
}

/** Whether an item belongs to the current inventory check and still has to be ticked. */
export const isLeftToCheck = (line: CheckOffItem): boolean => !!checkResultOf.value(line) && !isChecked(line);

/**
 * Whether the current inventory check takes place where the items are delivered. This depends on the name of the check,
 * such as "Delivery", and on the diary entry at which the crew is working.
 */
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
 * Returns the column of an item that the button "Condition" on its tile edits. Normally this is the comment of the
 * current inventory check. If each diary entry has its own check, all checks share one comment column. Therefore a
 * delivery uses the column for the condition on arrival.
 */
export function conditionNoteColumn(): NoteColumn {
  const hasSharedComment = checkOffSettings.hasCheckPerDiaryEntry();
  return hasSharedComment && isCheckAtDestination.value
    ? 'rccurrentcondition'
    : (columnsOfCheck(checkOffState.checkNumber).comment as NoteColumn);
}

/**
 * Returns the location that the tile of an item shows, such as a shelf in the warehouse. Returns an empty text if the
 * location isn't known.
 */
export function locationOf(line: CheckOffItem): string {
  const { rclocation: location, rctype: type, inid: objectCode } = line;
  if (!checkOffState.isFineArt) return location;
  if (checkOffSettings.hasCheckPerDiaryEntry())
    return (isChecked(line) && activeDiaryEntryCheck.value?.checkLocation) || '';
  return location || (checkOffData.artworkLocations.get(artworkKey(type, objectCode)) ?? '');
}
