import { signal } from '@preact/signals-core';
import { photoBadge } from '#core/media/photos/itemPhotos';
import { loadFileList } from '#core/media/stored/fileList';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import type { JobLine } from '#database/rows';
import type { RawValue } from '#records/items/adding/itemRequest';
import { type LineValues as Change, toInteger } from '#records/items/adding/itemValues';
import { checkResultColumns } from '#records/items/checks/checkColumns';
import { noteColumns } from '#records/items/mergeIntoItem';
import { createQuantityIncrease } from '#records/items/packing/quantityChanges';
import { isVoided } from '#records/items/voided';
import { translate } from '#session/language/translation';
import { listNames } from '../items/listNames';
import type { ItemChange } from '../state/line';
import { inventoryItems } from '../state/lines';
import type { ItemWriter } from '../state/writer';

/*
 * Undo deletes the items that the last tap has added, and restores the item that this tap has changed. But somebody may
 * have worked on them meanwhile:
 * - If a colleague has increased the quantity, Undo only subtracts what this user has added.
 * - If a new item has photos or check results (`hasLaterWork`), or a split item was changed, Undo changes nothing.
 * - If all of them were deleted, Undo reverts the tap before.
 */

export interface Addition {
  /** Empty if the tap has only increased the quantity of an existing item. */
  newItemIds: readonly number[];
  /** The existing item that was split, or whose quantity has gone up. */
  changedItem?: { before: JobLine; change: ItemChange };
  restoreLabels?(): void;
}

/** The latest is last. */
const additions = signal<readonly Addition[]>([]);

export const recordAddition = (addition: Addition): void => {
  additions.value = [...additions.peek(), addition];
};

/** The quantity that this user has entered for each item. If an item has more, a colleague has added the difference. */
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

/** Found, missing, not delivered or not collected. An open item has "N". */
const CHECK_RESULT = /[YMDC]/;

/** For the parts of a split item, `before` is the whole item, because they begin with its notes. */
function hasLaterWork(item: JobLine, before: JobLine = item): boolean {
  const hasPhotos = !!photoBadge(item);
  const hasCheckResults = checkResultColumns.some((column) => CHECK_RESULT.test(item[column]));
  const hasNewNotes = noteColumns.some((column) => item[column] !== before[column]);
  return hasPhotos || hasCheckResults || hasNewNotes;
}

/** The server may return a number in another form, such as "2.00" for "2". */
const hasValues = (item: JobLine, values: Change): boolean =>
  Object.entries(values).every(([column, value]) => {
    const currentValue = item[column as keyof JobLine];
    return currentValue === value || Number(currentValue) === Number(value);
  });

/** Returns undefined if the change can't be undone any more. */
function createRevertChange(item: JobLine, { before, change }: Required<Addition>['changedItem']): Change | undefined {
  const { _countedColumns: incrementedColumns, tableID, ...changedValues } = change;
  if (hasValues(item, changedValues as Change))
    return Object.fromEntries(Object.keys(changedValues).map((column) => [column, before[column as keyof JobLine]]));
  const isQuantityIncrease = !!incrementedColumns; // only set for values that were increased by a step
  const { rcest: currentQuantity } = item;
  const canSubtractOne = isQuantityIncrease && !isVoided(item) && toInteger(currentQuantity) > 1;
  return canSubtractOne ? createQuantityIncrease(item, -1) : undefined;
}

/** Returns undefined if nothing would remain, so that the item can be deleted. */
function subtractUserQuantity(item: JobLine): ItemChange | undefined {
  const { rcest: currentQuantity } = item;
  const userQuantity = userQuantities.get(item.tableID) ?? Infinity;
  if (isVoided(item) || toInteger(currentQuantity) <= userQuantity) return undefined;
  return { ...createQuantityIncrease(item, -userQuantity), tableID: item.tableID, _countedColumns: ['rcest'] };
}

/** Returns the notice for the user, or undefined if the items no longer exist. */
async function revertAddition(
  { newItemIds, changedItem, restoreLabels }: Addition,
  writer: ItemWriter,
): Promise<string | undefined> {
  const addedItems = await writer.read(newItemIds);
  const [currentItem] = changedItem ? await writer.read([changedItem.before.tableID]) : [];
  if (!addedItems.length && !currentItem) return undefined;
  await loadFileList(); // needed to find out whether the items have photos
  const revertChange = changedItem && currentItem && createRevertChange(currentItem, changedItem);
  const itemWithLaterWork = addedItems.find((item) => hasLaterWork(item, changedItem?.before));
  const isIrreversible = changedItem && !revertChange;
  const irreversibleItem = isIrreversible && (currentItem ?? addedItems[0]);
  const itemToKeep = itemWithLaterWork ?? irreversibleItem;
  if (itemToKeep) return translate('%1 stays: it has been worked with since.', translate(itemToKeep.rcdesc));
  // Restore a split item before its parts are deleted, so that nothing is lost if the app ends in between.
  if (revertChange && currentItem) {
    const { _countedColumns } = changedItem.change;
    await writer.save([{ ...revertChange, tableID: currentItem.tableID, _countedColumns }]);
  }
  const remainders = addedItems.map(subtractUserQuantity);
  const removeItem = ({ tableID }: JobLine, index: number) =>
    remainders[index] ? writer.save([remainders[index]]) : writer.deleteItem(tableID);
  await Promise.all(addedItems.map(removeItem));
  const areAllDeleted = !remainders.some(Boolean);
  if (areAllDeleted) restoreLabels?.();
  return translate('Add of %1 Undone', listNames(changedItem ? [changedItem.before] : addedItems));
}

/** This also works for an item that is still being stored, because all writes run one after another. */
export const undoAdd = (): Promise<void> =>
  inventoryItems.write(async (writer) => {
    for (const addition of additions.peek().toReversed()) {
      const notice = await revertAddition(addition, writer);
      removeAddition(addition);
      if (notice) return message.popup(notice, 'long', 'bottom', NOTICE_OFFSET);
    }
  });

export const discardAddedItem = (id: number): Promise<void> =>
  inventoryItems.write(async (writer) => {
    const addition = additions.peek().find(({ newItemIds }) => newItemIds.includes(id));
    removeAddition(addition);
    if (!(addition && (await revertAddition(addition, writer)))) await writer.deleteItem(id);
  });

export const undoCommand: Command = {
  text: 'Undo',
  icon: 'reply',
  enabled: () => additions.value.length > 0,
  allowsDoubleTap: true,
  run: undoAdd,
};
