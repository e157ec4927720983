import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { summarizeChecks } from '#records/items/checks/checkCounts';
import { showNotSaved } from '#records/items/checks/checkOff';
import { isAtEntry } from '#records/items/entriesOfLine';
import { mergePlaceholders } from '#records/items/mergePlaceholders';
import { UNKNOWN_ITEM } from '#records/items/placeholders';
import { remcost } from '#records/items/remcost';
import { updateJobTotals } from '#records/jobs/jobTotals';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { checkOffData, emptyCheckOffData, isChecked, isTickedInCurrentCheck } from './checkResults';
import { hasChosenMethod } from './counts';
import type { CheckOffLine } from './line';
import { readCheckOffData, tileOrder } from './reading';
import { checkOffSettings, checkOffState, initialCheckOffState, tileGroupColumn } from './screen';

/** The tiles. */
export const checkList = new DataSource<CheckOffLine>({ sort: tileOrder });

/** Two loads side by side would both add the rows that a diary entry lacks. */
const inTurn = createQueue();
let writes = 0;
/** Stands for the visit: what was read for an earlier one is dropped. */
let opening: symbol | undefined;

/** What a scan has added stays in sight until somebody has said what it is. */
export function isHidden(line: CheckOffLine): boolean {
  if (!checkOffState.hideChecked || line.rcdesc.startsWith(UNKNOWN_ITEM)) return false;
  return checkOffState.isFineArt ? isChecked(line) : isTickedInCurrentCheck(line);
}

const isListed = (line: CheckOffLine): boolean =>
  hasChosenMethod(line) &&
  (!checkOffState.typedNumber || line.rcno === checkOffState.typedNumber) &&
  (!checkOffState.tappedEntryId || isAtEntry(line, checkOffState.tappedEntryId)) &&
  !isHidden(line);

/** Changes what the user has chosen; the tiles follow. */
export function updateScreen(choice: Partial<typeof checkOffState> = {}): void {
  batch(() => {
    Object.assign(checkOffState, choice);
    if (opening) checkList.set(checkOffData.lines.filter(isListed));
  });
}

/** A check at work has its own location, never that of another. */
export const stateForCheck = (num: number) => ({
  num,
  location: summarizeChecks(checkOffData.lines, checkOffState.checkNames)[num - 1]?.checkLocation ?? '',
});

/** A colleague may have added or deleted a check: the user stays with his, or reads that he is in another. */
function follow(names: readonly string[]): Partial<typeof checkOffState> {
  const name = checkOffState.checkNames[checkOffState.num - 1];
  checkOffState.checkNames = names;
  if (checkOffSettings.isPerEntry() || (name !== undefined && names[checkOffState.num - 1] === name)) return {};
  const num = names.indexOf(name as string) + 1 || names.length || 1;
  if (name && names.length && names[num - 1] !== name) {
    message.popup(translate('The check "%1" is no longer there.', name), 'long');
  }
  return stateForCheck(num);
}

/** What was read before a tick that came meanwhile would take that tick off the screen. */
async function load(): Promise<void> {
  const [own, before] = [opening, writes];
  const isWanted = () => own === opening;
  if (!own) return;
  const { names, ...read } = await readCheckOffData(isWanted);
  if (!isWanted()) return;
  if (before !== writes) return load();
  batch(() => {
    Object.assign(checkOffData, read);
    updateScreen(follow(names));
  });
}

let waiting: Promise<void> | undefined;

/** Reads the lines again. All who ask while one load waits for its turn share it. */
export function reloadLines(): Promise<void> {
  waiting ??= inTurn(() => {
    waiting = undefined;
    return load();
  });
  return waiting;
}

/** When the page opens, and after lines have come, changed or gone: the job's totals follow, once the tiles stand there. */
export async function reloadAndUpdateTotals(): Promise<void> {
  const { tableID } = current.removal;
  await reloadLines();
  await updateJobTotals(tableID).then(reloadCurrentRemoval).catch(remcost.err);
}

export function closeCheckOff(): void {
  opening = undefined;
  batch(() => {
    Object.assign(checkOffState, initialCheckOffState());
    Object.assign(checkOffData, emptyCheckOffData());
    checkList.clear();
  });
}

export async function openCheckOff(mode: Pick<typeof checkOffState, 'isDiary' | 'isFineArt'>): Promise<void> {
  closeCheckOff();
  const own = Symbol();
  opening = own;
  Object.assign(checkOffState, mode);
  checkList.setOptions({ group: { by: tileGroupColumn() } });
  await mergePlaceholders([current.removal.rnumber]).catch(remcost.err);
  if (opening === own) await reloadAndUpdateTotals();
}

/** Puts lines in the place of their older selves; those that the screen does not hold stay out. */
export function replaceLines(lines: readonly CheckOffLine[]): void {
  const changed = new Map(lines.map((line) => [line.tableID, line]));
  const held: CheckOffLine[] = [];
  batch(() => {
    checkOffData.lines = checkOffData.lines.map((old) => {
      const line = changed.get(old.tableID);
      if (line) held.push(line);
      return line ?? old;
    });
    for (const line of held) {
      if (isListed(line)) checkList.upsert(line);
      else checkList.remove(line);
    }
  });
}

/**
 * Follows a write whose result is on screen already. When it fails, `undo` takes it back, the user is told, and the
 * screen shows what is really stored. Answers whether it was stored.
 */
export async function saveOrUndo(write: Promise<unknown>, undo: () => void): Promise<boolean> {
  writes++;
  try {
    await write;
    return true;
  } catch (error) {
    undo();
    showNotSaved(error);
    await reloadLines().catch(remcost.err);
    return false;
  }
}
