import { effect, untracked } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { createRowTemplate, rowClass } from '#templates/inventory/inventoryListTemplate';
import { itemActions } from '../items/itemActions';
import { itemNumberOf, type Line, modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { isInPlace, selectedPlace } from '../state/selectedPlace';

const isHere = (line: Line): boolean =>
  line.rctype === 'Furniture' && modeOf(line) === inventoryState.mode && isInPlace(selectedPlace.room, line.rcroom);

/** On a phone the catalogue hides the list: this shows the room's furniture, wherever it goes. */
export async function openCurrentRoom(): Promise<void> {
  const rows = new DataSource<Line>({
    sort: [
      { by: itemNumberOf, as: 'number' },
      { by: 'tableID', as: 'number' },
    ],
  });
  const stop = effect(() => {
    const here = lines.all().filter(isHere);
    untracked(() => rows.set(here));
  });
  const onChosen = (action: (ids: number[]) => unknown, otherwise: string) => () =>
    rows.selected ? action([rows.selected.tableID]) : message.alert(otherwise, { title: 'Select Item' });
  const template = { row: createRowTemplate('InventoryShowConditionCurrent'), rowClass };
  await modals
    .show((close) => ({
      id: 'invRoomModal',
      title: 'Current Room',
      content: list('invRoomList', { rows, template, onTap: (line) => rows.select(line), emptyText: 'No Items' }),
      buttons: [
        { text: 'Edit', run: onChosen(itemActions.edit, 'No Inventory Item Selected') },
        {
          text: 'Delete',
          danger: true,
          // An actual piece keeps its number: it is voided, from the list.
          visible: inventoryState.mode === 'E',
          run: onChosen(itemActions.delete, 'You need to select an item before you can delete it.'),
        },
        { text: 'Close', run: () => close() },
      ],
    }))
    .finally(stop);
}
