import { effect, untracked } from '@preact/signals-core';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import { look, rowWith } from '#templates/inventory/inventoryListTemplate';
import { itemActions } from '../items/itemActions';
import { type Line, modeOf, numberOf } from '../state/line';
import { lines } from '../state/lines';
import { isIn, place } from '../state/place';
import { screen } from '../state/screen';

const isHere = (line: Line): boolean =>
  line.rctype === 'Furniture' && modeOf(line) === screen.mode && isIn(place.room, line.rcroom);

/** On a phone the catalogue hides the list: this shows the room's furniture, wherever it goes. */
export async function openCurrentRoom(): Promise<void> {
  const rows = new DataSource<Line>({
    sort: [
      { by: numberOf, as: 'number' },
      { by: 'tableID', as: 'number' },
    ],
  });
  const stop = effect(() => {
    const here = lines.all().filter(isHere);
    untracked(() => rows.set(here));
  });
  const onChosen = (action: (ids: number[]) => unknown, otherwise: string) => () =>
    rows.selected ? action([rows.selected.tableID]) : message.alert(otherwise, { title: 'Select Item' });
  const template = { row: rowWith('InventoryShowConditionCurrent'), look };
  await modals
    .show((close) => ({
      id: 'invRoomModal',
      title: 'Current Room',
      content: list('invRoomList', { rows, template, tap: (line) => rows.select(line), empty: 'No Items' }),
      buttons: [
        { text: 'Edit', run: onChosen(itemActions.edit, 'No Inventory Item Selected') },
        {
          text: 'Delete',
          danger: true,
          // An actual piece keeps its number: it is voided, from the list.
          shown: screen.mode === 'E',
          run: onChosen(itemActions.delete, 'You need to select an item before you can delete it.'),
        },
        { text: 'Close', run: () => close() },
      ],
    }))
    .finally(stop);
}
