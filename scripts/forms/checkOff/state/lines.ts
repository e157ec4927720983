import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { isListedAtAppointment } from '#records/items/appointmentsOfLine';
import { summarizeChecks } from '#records/items/checks/checkCounts';
import { showTicksNotSaved } from '#records/items/checks/checkOff';
import { mergePlaceholders } from '#records/items/mergePlaceholders';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { checkOffData, emptyCheckOffData, isChecked, isTickedInCurrentCheck } from './checkResults';
import { hasSelectedDestination } from './counts';
import type { CheckOffLine } from './line';
import { readCheckOffData, tileOrder } from './reading';
import { checkOffSettings, checkOffState, initialCheckOffState, tileGroupColumn } from './screen';

/** The items that the page shows as tiles. */
export const checkList = new DataSource<CheckOffLine>({ sort: tileOrder });

/** Runs one load after the other. Two at the same time would both add the ticks that a diary entry lacks. */
const runInTurn = createQueue();

/** How many times ticks were saved. A load uses it to notice that its data is older than the last tick. */
let saveCount = 0;

/**
 * A new symbol each time the page is opened, and undefined when it is closed. Data that was read for it before is
 * dropped.
 */
let currentOpening: symbol | undefined;

/**
 * Whether the tile of a line is hidden because the user has hidden checked items. An item that a scan has added stays
 * visible until somebody has entered what it is.
 */
export function isTileHidden(line: CheckOffLine): boolean {
  if (!checkOffState.hideChecked || line.rcdesc.startsWith(UNKNOWN_ITEM)) return false;
  return checkOffState.isFineArt ? isChecked(line) : isTickedInCurrentCheck(line);
}

/** Whether the line has a tile with the filters that the user has selected. */
const hasTile = (line: CheckOffLine): boolean =>
  hasSelectedDestination(line) &&
  (!checkOffState.typedNumber || line.rcno === checkOffState.typedNumber) &&
  (!checkOffState.tappedDiaryEntryId || isListedAtAppointment(line, checkOffState.tappedDiaryEntryId)) &&
  !isTileHidden(line);

/** Changes what the user has selected on the page, and shows the tiles that match. */
export function updateScreen(changes: Partial<typeof checkOffState> = {}): void {
  batch(() => {
    Object.assign(checkOffState, changes);
    if (currentOpening) checkList.set(checkOffData.lines.filter(hasTile));
  });
}

/** Returns the changes for `updateScreen` that make a check the current one, with the location where it takes place. */
export const stateForCheck = (checkNumber: number) => ({
  checkNumber,
  location: summarizeChecks(checkOffData.lines, checkOffState.checkNames)[checkNumber - 1]?.checkLocation ?? '',
});

/**
 * Stores the names of the job's checks after they were read again. Returns the changes for `updateScreen` that select a
 * check.
 *
 * A colleague may have added or deleted checks, so that the others have new numbers. The user stays in the same check.
 * If it was deleted, they read so and go on in the last one. The last check is also selected when the page opens.
 */
function updateCheckNames(newNames: readonly string[]): Partial<typeof checkOffState> {
  const { checkNumber } = checkOffState;
  const currentName = checkOffState.checkNames[checkNumber - 1];
  checkOffState.checkNames = newNames;
  const isUnchanged = currentName !== undefined && newNames[checkNumber - 1] === currentName;
  if (checkOffSettings.hasCheckPerDiaryEntry() || isUnchanged) return {};
  const newNumber = newNames.indexOf(currentName as string) + 1 || newNames.length || 1;
  if (currentName && newNames.length && newNames[newNumber - 1] !== currentName) {
    message.popup(translate('The check "%1" is no longer there.', currentName), 'long');
  }
  return stateForCheck(newNumber);
}

/**
 * Reads the items and shows them. If a tick was saved in the meantime, it reads them again, because the tick would
 * disappear from the screen otherwise. The data is dropped if the page was closed.
 */
async function loadLines(): Promise<void> {
  const opening = currentOpening;
  const saveCountBefore = saveCount;
  const isStillOpen = () => opening === currentOpening;
  if (!opening) return;
  const { names, ...newData } = await readCheckOffData(isStillOpen);
  if (!isStillOpen()) return;
  if (saveCountBefore !== saveCount) return loadLines();
  batch(() => {
    Object.assign(checkOffData, newData);
    updateScreen(updateCheckNames(names));
  });
}

let queuedLoad: Promise<void> | undefined;

/** Reads the items again. All calls that are made while a load is queued share that load. */
export function reloadLines(): Promise<void> {
  queuedLoad ??= runInTurn(() => {
    queuedLoad = undefined;
    return loadLines();
  });
  return queuedLoad;
}

/**
 * Reads the items again and updates the totals of the job, such as its volume. Call this when the page opens, and after
 * lines were added, edited or deleted. The tiles are shown first, because the totals take longer.
 */
export async function reloadAndUpdateTotals(): Promise<void> {
  const { tableID } = current.removal;
  await reloadLines();
  await updateJobTotals(tableID).then(reloadCurrentRemoval).catch(remcost.err);
}

export function closeCheckOff(): void {
  currentOpening = undefined;
  batch(() => {
    Object.assign(checkOffState, initialCheckOffState());
    Object.assign(checkOffData, emptyCheckOffData());
    checkList.clear();
  });
}

/** Loads the items of the current job for the check-off page. */
export async function openCheckOff(mode: Pick<typeof checkOffState, 'isDiary' | 'isFineArt'>): Promise<void> {
  closeCheckOff();
  const opening = Symbol();
  currentOpening = opening;
  Object.assign(checkOffState, mode);
  checkList.setOptions({ group: { by: tileGroupColumn() } });
  // An item that was added for an unknown label is merged with the real item if that has arrived in the meantime.
  await mergePlaceholders([current.removal.rnumber]).catch(remcost.err);
  if (currentOpening === opening) await reloadAndUpdateTotals();
}

/**
 * Replaces lines by their changed copies, and shows or hides their tiles. Lines that the page doesn't have are ignored.
 */
export function replaceLines(changedLines: readonly CheckOffLine[]): void {
  const changedById = new Map(changedLines.map((line) => [line.tableID, line]));
  const replacedLines: CheckOffLine[] = [];
  batch(() => {
    checkOffData.lines = checkOffData.lines.map((oldLine) => {
      const changedLine = changedById.get(oldLine.tableID);
      if (changedLine) replacedLines.push(changedLine);
      return changedLine ?? oldLine;
    });
    for (const line of replacedLines) {
      if (hasTile(line)) checkList.upsert(line);
      else checkList.remove(line);
    }
  });
}

/**
 * Waits until a change is stored that the screen shows already. If that fails, it calls `undo`, informs the user and
 * reads the items again, so that the screen shows what is really stored. Returns whether the change was stored.
 */
export async function saveOrUndo(saving: Promise<unknown>, undo: () => void): Promise<boolean> {
  saveCount++;
  try {
    await saving;
    return true;
  } catch (error) {
    undo();
    showTicksNotSaved(error);
    await reloadLines().catch(remcost.err);
    return false;
  }
}
