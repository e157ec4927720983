import { effect, untracked } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { createRowTemplate, rowClass } from '#templates/inventory/inventoryListTemplate';
import { itemActions } from '../items/itemActions';
import { type InventoryItem, itemNumberOf, modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { isInPlace, selectedPlace } from '../state/selectedPlace';

function isFurnitureInRoom(item: InventoryItem): boolean {
  const { rctype: type, rcroom: room } = item;
  return type === 'Furniture' && modeOf(item) === inventoryState.mode && isInPlace(selectedPlace.room, room);
}

/** For phones, where the open catalogue covers the inventory list. */
export async function openCurrentRoom(): Promise<void> {
  const rows = new DataSource<InventoryItem>({
    sort: [
      { by: itemNumberOf, as: 'number' },
      { by: 'tableID', as: 'number' },
    ],
  });
  const stopUpdating = effect(() => {
    const itemsInRoom = inventoryItems.all().filter(isFurnitureInRoom);
    untracked(() => rows.set(itemsInRoom));
  });
  const runForSelected = (action: (ids: number[]) => unknown, hintWithoutSelection: string) => () =>
    rows.selected ? action([rows.selected.tableID]) : message.alert(hintWithoutSelection, { title: 'Select Item' });
  const template = { row: createRowTemplate('InventoryShowConditionCurrent'), rowClass };
  await modals
    .show((close) => ({
      id: 'invRoomModal',
      title: 'Current Room',
      content: list('invRoomList', { rows, template, onTap: (item) => rows.select(item), emptyText: 'No Items' }),
      buttons: [
        { text: 'Edit', run: runForSelected(itemActions.edit, 'No Inventory Item Selected') },
        {
          text: 'Delete',
          danger: true,
          // Actual items are voided instead, because no item number may be missing later.
          visible: inventoryState.mode === 'E',
          run: runForSelected(itemActions.delete, 'You need to select an item before you can delete it.'),
        },
        { text: 'Close', run: () => close() },
      ],
    }))
    .finally(stopUpdating);
}
