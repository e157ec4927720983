import { batch } from '@preact/signals-core';
import type { Claimentity } from '#database/rows';
import { type CheckOffRequest, defaultLocationAfterTick } from '#records/items/checks/checkOff';
import { previousLocations } from '#records/items/checks/previousLocations';
import { problemsOfItem, problemTypes } from '#records/items/checks/problemTypes';
import { claimentity } from '#records/jobs/claimentity';
import { events } from '#session/events';
import { activeDiaryEntryCheck, checkOffData, checkResultOf, diaryEntryTicksOf } from '../state/checkResults';
import type { CheckOffLine } from '../state/line';
import { replaceLines, saveOrUndo } from '../state/lines';
import { tickValues } from '../state/reading';
import { activeDiaryEntryId, currentDiaryEntryId } from '../state/screen';

/* Checking off if each diary entry is a check of its own. The result of an item at an entry is a `Claimentity` row. */

/** An inventory line, and the columns of it that change together with its tick. */
type LineChange = [line: CheckOffLine, change: Partial<CheckOffLine>];

/** Replaces ticks on the screen. The tiles of their lines are drawn again, or disappear if checked items are hidden. */
function replaceTicks(
  oldTicks: readonly Claimentity[],
  newTicks: readonly Claimentity[],
  lines: readonly CheckOffLine[],
): void {
  const replacements = new Map(oldTicks.map((tick, index) => [tick, newTicks[index]]));
  batch(() => {
    checkOffData.diaryEntryTicks = checkOffData.diaryEntryTicks.map((tick) => replacements.get(tick) ?? tick);
    replaceLines(checkOffData.lines.filter((line) => lines.some(({ tableID }) => tableID === line.tableID)));
  });
}

/**
 * Saves a new result for these items at the active diary entry, such as "Y" for a found item, and saves `lineChanges`
 * with it. The screen shows the result at once, and the old one again if saving fails. Returns whether it was saved.
 */
function saveTicks(
  lines: readonly CheckOffLine[],
  tickChange: Partial<Claimentity>,
  lineChanges: readonly LineChange[] = [],
): Promise<boolean> {
  const oldTicks = lines.flatMap(diaryEntryTicksOf);
  const changedRows = lineChanges.map(([{ tableID }, change]) => ({ tableID, ...change }));
  const { changedRows: newTicks, saved } = claimentity.saveResult(oldTicks, tickChange, { Remcost: changedRows });
  replaceTicks(oldTicks, newTicks, lines);
  replaceLines(lineChanges.map(([line, change]) => ({ ...line, ...change })));
  return saveOrUndo(saved, () => replaceTicks(newTicks, oldTicks, lines));
}

/**
 * Returns the reason why the line has no result that could be changed at this diary entry, or undefined if it has one.
 */
function findReasonNotToChange(line: CheckOffLine): string | undefined {
  if (!activeDiaryEntryId()) return 'Please Choose a Check';
  if (checkResultOf.value(line)) return undefined;
  return Number(line.riid) === 0
    ? 'The office does not know this item yet. Please sync, then check it off.'
    : 'This item does not belong to this check.';
}

/**
 * Returns the reason why the line can't be ticked. An item that was reported as missing must first be marked as found.
 */
export function findReasonNotToTick(line: CheckOffLine): string | undefined {
  const problem = problemTypes.find(({ letter }) => letter === checkResultOf.value(line));
  return problem
    ? `Item is marked as ${problem.name}. Please mark item ${problem.solvedName} first.`
    : findReasonNotToChange(line);
}

export function showNoticeIfAny(text?: string): boolean {
  if (text) events.emit('notice', { title: '', text });
  return !!text;
}

/** Returns the location where the latest other diary entry has found the item. */
const findLocationAtOtherEntries = ({ riid: itemId }: CheckOffLine): string | undefined =>
  checkOffData.diaryEntryTicks
    .filter((tick) => tick.clcustid === itemId && tick.clcredid !== activeDiaryEntryId() && tick.clcheckedoff === 'Y')
    .toSorted((a, b) => Number(a.clcredid) - Number(b.clcredid))
    .findLast((tick) => tick.clchecklocation)?.clchecklocation;

/**
 * Returns the location of an item after its tick was set or removed. A ticked item is where the check takes place. If
 * the tick is removed, the item returns to its previous location. It keeps its location if somebody has moved it since,
 * or if this device doesn't know the previous one.
 */
function findLocationAfter(line: CheckOffLine, isTicked: boolean, checkLocation?: string): string {
  const currentLocation = line.rclocation;
  if (isTicked) return checkLocation ?? currentLocation;
  const [tick] = diaryEntryTicksOf(line);
  if (currentLocation !== tick?.clchecklocation) return currentLocation;
  return previousLocations.get(line, activeDiaryEntryId()) ?? findLocationAtOtherEntries(line) ?? currentLocation;
}

/**
 * Ticks items at the active diary entry, or removes their ticks. The items move to the location of the check, or back.
 * Returns whether this was saved.
 */
export async function tickAtDiaryEntry(lines: readonly CheckOffLine[], isTicked: boolean): Promise<boolean> {
  const tickChange = tickValues(isTicked ? 'Y' : 'N', activeDiaryEntryCheck.value);
  const entryId = activeDiaryEntryId();
  const isCurrentEntry = entryId === currentDiaryEntryId();
  // If a delivery has no location, this is an empty text, because the items are no longer in the store.
  const checkLocation = tickChange.clchecklocation || defaultLocationAfterTick(tickChange.clcheckname, isCurrentEntry);
  const lineChanges = lines.flatMap((line): LineChange[] => {
    const rclocation = findLocationAfter(line, isTicked, checkLocation);
    const change = {
      ...(rclocation !== line.rclocation && { rclocation }),
      // An item that is found now is no longer missing, even if an earlier entry has reported that.
      ...(isTicked && isCurrentEntry && Object.fromEntries(problemsOfItem(line).map(({ column }) => [column, 'N']))),
    };
    return Object.keys(change).length ? [[line, change]] : [];
  });
  if (isTicked) previousLocations.keep(lines, entryId);
  const isSaved = await saveTicks(lines, tickChange, lineChanges);
  if (isSaved && lineChanges.length && !isTicked) previousLocations.forget(lines, entryId);
  return isSaved;
}

/**
 * Updates the result of an item at the active diary entry after the crew has used a button such as "Missing" or "Found"
 * in its form. An item that was found again has the result "N", because it still has to be checked off.
 */
export async function updateSingleStatus(request: CheckOffRequest): Promise<void> {
  const line = checkOffData.lines.find(({ tableID }) => tableID === Number(request.id));
  if (!line || showNoticeIfAny(findReasonNotToChange(line))) return;
  const isProblemSolved = problemTypes.some(({ flag }) => request[flag] === 'N');
  const clcheckedoff = isProblemSolved ? 'N' : problemTypes.find(({ flag }) => request[flag] === 'Y')?.letter;
  if (clcheckedoff) await saveTicks([line], { clcheckedoff });
}
