import { batch } from '@preact/signals-core';
import type { DiaryCheckResult } from '#database/rows';
import { type CheckOffRequest, defaultLocationAfterTick } from '#records/items/checks/checkOff';
import { previousLocations } from '#records/items/checks/previousLocations';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { claimentity } from '#records/jobs/claimentity';
import { events } from '#session/events';
import { activeDiaryEntryCheck, checkOffData, checkResultOf, diaryEntryResultsOf } from '../state/checkResults';
import type { CheckOffItem } from '../state/line';
import { replaceItems, undoIfSavingFails } from '../state/lines';
import { resultValues } from '../state/reading';
import { activeDiaryEntryId, currentDiaryEntryId } from '../state/screen';

/*
 * Checking off if each diary entry has its own inventory check. The result of an item at an entry, such as "Y" (found),
 * is in a row of `Claimentity`.
 */

type ItemChange = [item: CheckOffItem, change: Partial<CheckOffItem>];

function showResults(
  oldResults: readonly DiaryCheckResult[],
  newResults: readonly DiaryCheckResult[],
  items: readonly CheckOffItem[],
): void {
  const newResultsByOld = new Map(oldResults.map((oldResult, index) => [oldResult, newResults[index]]));
  const itemIds = items.map(({ tableID }) => tableID);
  batch(() => {
    checkOffData.diaryEntryResults = checkOffData.diaryEntryResults.map(
      (result) => newResultsByOld.get(result) ?? result,
    );
    // Replacing items by themselves draws their tiles again, or hides them.
    replaceItems(checkOffData.items.filter(({ tableID }) => itemIds.includes(tableID)));
  });
}

/**
 * The screen shows the new result at once, and the old one again if saving fails. `itemChanges`, such as new locations,
 * are saved in the same transaction.
 */
function saveResults(
  items: readonly CheckOffItem[],
  resultChange: Partial<DiaryCheckResult>,
  itemChanges: readonly ItemChange[] = [],
): Promise<boolean> {
  const oldResults = items.flatMap(diaryEntryResultsOf);
  const itemRows = itemChanges.map(([{ tableID }, change]) => ({ tableID, ...change }));
  const { changedRows: newResults, saved } = claimentity.saveResult(oldResults, resultChange, { Remcost: itemRows });
  showResults(oldResults, newResults, items);
  replaceItems(itemChanges.map(([item, change]) => ({ ...item, ...change })));
  return undoIfSavingFails(saved, () => showResults(newResults, oldResults, items));
}

function findReasonNotToChange(line: CheckOffItem): string | undefined {
  if (!activeDiaryEntryId()) return 'Please Choose a Check';
  if (checkResultOf.value(line)) return undefined;
  const isNewForServer = Number(line.riid) === 0;
  return isNewForServer
    ? 'The office does not know this item yet. Please sync, then check it off.'
    : 'This item does not belong to this check.';
}

export function findReasonNotToTick(line: CheckOffItem): string | undefined {
  const problem = problemTypes.find(({ letter }) => letter === checkResultOf.value(line));
  return problem
    ? `Item is marked as ${problem.name}. Please mark item ${problem.solvedName} first.`
    : findReasonNotToChange(line);
}

export function showNoticeIfAny(text?: string): boolean {
  if (text) events.emit('notice', { title: '', text });
  return !!text;
}

/** If the item was found at several entries, the newest one counts, which has the highest number. */
function findLocationAtOtherEntries({ riid: itemId }: CheckOffItem): string | undefined {
  const isFoundAtOtherEntry = ({ clcustid: tickedItemId, clcredid: entryId, clcheckedoff: result }: DiaryCheckResult) =>
    tickedItemId === itemId && entryId !== activeDiaryEntryId() && result === 'Y';
  return checkOffData.diaryEntryResults
    .filter(isFoundAtOtherEntry)
    .toSorted(({ clcredid: entryA }, { clcredid: entryB }) => Number(entryA) - Number(entryB))
    .findLast(({ clchecklocation: location }) => location)?.clchecklocation;
}

/** An item whose tick is removed returns to its previous location, unless somebody has moved it since the tick. */
function findLocationAfter(item: CheckOffItem, isTicked: boolean, checkLocation?: string): string {
  const { rclocation: currentLocation } = item;
  if (isTicked) return checkLocation ?? currentLocation;
  const [storedResult] = diaryEntryResultsOf(item);
  const wasMovedSinceTick = currentLocation !== storedResult?.clchecklocation;
  if (wasMovedSinceTick) return currentLocation;
  return previousLocations.get(item, activeDiaryEntryId()) ?? findLocationAtOtherEntries(item) ?? currentLocation;
}

export async function tickAtDiaryEntry(items: readonly CheckOffItem[], isTicked: boolean): Promise<boolean> {
  const resultChange = resultValues(isTicked ? 'Y' : 'N', activeDiaryEntryCheck.value);
  const { clchecklocation: enteredLocation, clcheckname: checkName } = resultChange;
  const entryId = activeDiaryEntryId();
  const isCurrentEntry = entryId === currentDiaryEntryId();
  // If a delivery has no location, this is an empty text, because the items are no longer in the store.
  const checkLocation = enteredLocation || defaultLocationAfterTick(checkName, isCurrentEntry);
  const itemChanges = items.flatMap((item): ItemChange[] => {
    const newLocation = findLocationAfter(item, isTicked, checkLocation);
    const solvedProblems = Object.fromEntries(problemsOfItem(item).map(({ column }) => [column, 'N']));
    const change = {
      ...(newLocation !== item.rclocation && { rclocation: newLocation }),
      // An item that is found now is no longer missing, even if it was reported as missing at an earlier entry.
      ...(isTicked && isCurrentEntry && solvedProblems),
    };
    return Object.keys(change).length ? [[item, change]] : [];
  });
  if (isTicked) previousLocations.keep(items, entryId);
  const isSaved = await saveResults(items, resultChange, itemChanges);
  if (isSaved && itemChanges.length && !isTicked) previousLocations.forget(items, entryId);
  return isSaved;
}

/**
 * The crew has tapped a button such as "Missing" or "Found" in the item's form. "Found" sets the result to "N" (open),
 * because the crew still has to tick the item.
 */
export async function updateSingleStatus(request: CheckOffRequest): Promise<void> {
  const item = checkOffData.items.find(({ tableID }) => tableID === Number(request.id));
  if (!item || showNoticeIfAny(findReasonNotToChange(item))) return;
  const isProblemSolved = problemTypes.some(({ flag }) => request[flag] === 'N');
  const reportedProblem = problemTypes.find(({ flag }) => request[flag] === 'Y');
  const result = isProblemSolved ? 'N' : reportedProblem?.letter;
  if (result) await saveResults([item], { clcheckedoff: result });
}
