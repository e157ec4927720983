import { signal } from '@preact/signals-core';
import { photoBadge } from '#core/media/photos/itemPhotos';
import { loadFileList } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { Remcost } from '#database/rows';
import type { RawValue } from '#records/items/adding/itemRequest';
import { type LineValues as Change, toInteger } from '#records/items/adding/itemValues';
import { checkResultColumns } from '#records/items/checks/checkColumns';
import { noteColumns } from '#records/items/mergeIntoItem';
import { createQuantityIncrease } from '#records/items/packing/quantityChanges';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { listNames } from '../items/listNames';
import type { LineChange } from '../state/line';
import { inventoryLines } from '../state/lines';
import type { LineWriter } from '../state/writer';

/** What one tap has added to the inventory, with everything that is needed to undo it. */
export interface Addition {
  /** The new lines. There are none if the tap has only increased the quantity of an existing line. */
  newLineIds: readonly number[];
  /** The existing line that was split, or whose quantity has gone up. */
  changedLine?: { before: Remcost; change: LineChange };
  restoreLabels?(): void;
}

/** The additions of this visit, the latest last. */
const additions = signal<readonly Addition[]>([]);

export const recordAddition = (addition: Addition): void => {
  additions.value = [...additions.peek(), addition];
};

/** The quantity that this user has entered for each line. If a line has more, a colleague has added the difference. */
const userQuantities = new Map<number, number>();

export const recordUserQuantity = (id: number, quantity: RawValue): unknown =>
  userQuantities.set(id, toInteger(quantity) || 1);

export const clearAdditions = (): void => {
  additions.value = [];
  userQuantities.clear();
};

const removeAddition = (addition?: Addition): void => {
  additions.value = additions.peek().filter((other) => other !== addition);
};

/** Lifts the notice above the buttons of the catalogue on a phone. */
const NOTICE_OFFSET = -170;

/** Whether somebody has photographed the line, checked it or written notes on it, all of which Undo would delete. */
const hasLaterWork = (line: Remcost, before: Remcost = line): boolean =>
  !!photoBadge(line) ||
  // The results of checks: found, missing, not delivered and not collected.
  checkResultColumns.some((column) => /[YMDC]/.test(line[column])) ||
  noteColumns.some((column) => line[column] !== before[column]);

/** Whether the line still has these values. An office may return a number in another form, such as "2.00" for "2". */
const hasValues = (line: Remcost, values: Change): boolean =>
  Object.entries(values).every(([column, value]) => {
    const currentValue = line[column as keyof Remcost];
    return currentValue === value || Number(currentValue) === Number(value);
  });

/**
 * Returns the change that undoes an addition in an existing line. Usually it restores the old values. If somebody has
 * changed the quantity since, it only subtracts the one piece that the tap has added. Otherwise returns undefined.
 */
function createRevertChange(line: Remcost, { before, change }: Required<Addition>['changedLine']): Change | undefined {
  const { _countedColumns, tableID, ...changedValues } = change;
  if (hasValues(line, changedValues as Change))
    return Object.fromEntries(Object.keys(changedValues).map((column) => [column, before[column as keyof Remcost]]));
  const isQuantityIncrease = !!_countedColumns;
  const canSubtractOne = isQuantityIncrease && !isVoided(line) && toInteger(line.rcest) > 1;
  return canSubtractOne ? createQuantityIncrease(line, -1) : undefined;
}

/**
 * Returns the change that subtracts the user's own quantity from a line that they have added, so that what a colleague
 * has added to it remains. Returns undefined if nothing would remain, because then the line can be deleted.
 */
function subtractUserQuantity(line: Remcost): LineChange | undefined {
  const userQuantity = userQuantities.get(line.tableID) ?? Infinity;
  if (isVoided(line) || toInteger(line.rcest) <= userQuantity) return undefined;
  return { ...createQuantityIncrease(line, -userQuantity), tableID: line.tableID, _countedColumns: ['rcest'] };
}

/**
 * Undoes an addition, unless somebody has worked with its lines since. Returns the notice for the user, or undefined if
 * none of the lines exists any more.
 */
async function revertAddition(
  { newLineIds, changedLine, restoreLabels }: Addition,
  writer: LineWriter,
): Promise<string | undefined> {
  const addedLines = await writer.read(newLineIds);
  const [currentLine] = changedLine ? await writer.read([changedLine.before.tableID]) : [];
  if (!addedLines.length && !currentLine) return undefined;
  // Photos are found in the list of files.
  await loadFileList();
  const revertChange = changedLine && currentLine && createRevertChange(currentLine, changedLine);
  const lineWithLaterWork = addedLines.find((line) => hasLaterWork(line, changedLine?.before));
  const irreversibleLine = changedLine && !revertChange && (currentLine ?? addedLines[0]);
  const lineToKeep = lineWithLaterWork ?? irreversibleLine;
  if (lineToKeep) return translate('%1 stays: it has been worked with since.', translate(lineToKeep.rcdesc));
  // Restore a split line before its parts are deleted. If the app ends in between, the item is already complete again.
  if (revertChange && currentLine)
    await writer.save([
      { ...revertChange, tableID: currentLine.tableID, _countedColumns: changedLine.change._countedColumns },
    ]);
  const remainders = addedLines.map(subtractUserQuantity);
  await Promise.all(
    addedLines.map(({ tableID }, index) =>
      remainders[index] ? writer.save([remainders[index]]) : writer.del(tableID),
    ),
  );
  if (!remainders.some(Boolean)) restoreLabels?.();
  return translate('Add of %1 Undone', listNames(changedLine ? [changedLine.before] : addedLines));
}

/**
 * Undoes the last addition of this visit. If its lines no longer exist, undoes the one before it. An item that is still
 * being stored is undone as well, because all writes run in order.
 */
export const undoAdd = (): Promise<void> =>
  inventoryLines.write(async (writer) => {
    for (const addition of additions.peek().toReversed()) {
      const notice = await revertAddition(addition, writer);
      removeAddition(addition);
      if (notice) return message.popup(notice, 'long', 'bottom', NOTICE_OFFSET);
    }
  });

/** Removes a line that was added only to open its form, because the user has cancelled the form. */
export const discardAddedLine = (id: number): Promise<void> =>
  inventoryLines.write(async (writer) => {
    const addition = additions.peek().find(({ newLineIds }) => newLineIds.includes(id));
    removeAddition(addition);
    if (!(addition && (await revertAddition(addition, writer)))) await writer.del(id);
  });

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => additions.value.length > 0,
  allowsDoubleTap: true,
  run: undoAdd,
};
