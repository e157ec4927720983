/*
 * Drives a demonstration page with generated items, grouped by room, and fixed rooms. The lists
 * are tied to their data sources once, and filled at each visit. An item is edited as a copy in
 * the shared state, and saving puts it back into the list by its tableID. Changes live only in the
 * list, so loading the items again undoes edits and deletions.
 */
import { navigate } from '#core/navigation/navigate';
import { buttonGroup, groups } from '#core/view/controls/groups';
import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { DataSource } from '#core/view/lists/dataSource';
import type { RowEvent } from '#core/view/lists/list';
import { lists } from '#core/view/lists/lists';
import { templates } from '#core/view/lists/templates';
import { touch } from '#core/view/lists/touch';
import { drawable } from '#session/current';

export interface Item {
  tableID: number;
  name: string;
  room: string;
  quantity: string;
  volume: string;
}

interface Room {
  name: string;
}

const rooms: Room[] = ['Living room', 'Kitchen', 'Bedroom', 'Garage'].map((name) => ({ name }));
const furniture = ['Sofa, three seats', 'Wardrobe', 'Book box', 'Lamp', 'Piano, upright'];

/**
 * Has the signature of a callback for Array.from and repeats its values by remainder. Position 6
 * gives tableID 7, "7. Wardrobe" (6 % 5 = 1), "Bedroom" (6 % 4 = 2) and quantity "1" (6 % 3 + 1).
 */
const makeItem = (_: unknown, position: number): Item => ({
  tableID: position + 1,
  name: `${position + 1}. ${furniture[position % furniture.length]}`,
  room: rooms[position % rooms.length]?.name ?? '',
  quantity: String((position % 3) + 1),
  volume: '1.85',
});

/**
 * The ids are compared as numbers, so that 10 comes after 9 and not after 1.
 */
const itemList = new DataSource<Item>({ group: { by: 'room' }, sort: [{ by: 'tableID', as: 'number' }] });
const roomList = new DataSource<Room>();
const photoList = new DataSource<Room>();

/** What the page shows. Set a field, and what is drawn from it follows. */
export const state = drawable({
  part: 0,
  /** The item in the editor: a copy, until it is saved. */
  item: makeItem(undefined, 0),
  nameError: '',
  fields: {
    text: '',
    email: 'kim@',
    number: '1.85',
    quantity: '2',
    date: '',
    time: '',
    room: '',
    isFragile: false,
    isInsured: true,
  },
});

/** The columns are those that the search box looks through. */
const showItems = (items: Item[]) => lists.setList(itemList, items, ['name', 'room']);

/** In a real screen the rows come from a record module, and are awaited. */
const loadItems = (length = 40) => showItems(Array.from({ length }, makeItem));

/** The catalogue of the view kit's parts. */
export const testPageForm = {
  /** Once: ties the page's lists to their rows. */
  async init(): Promise<void> {
    touch.setTapAndHold({ className: '.testItem', dataSource: itemList, holdFunction: testPageForm.hold });
    await templates.loadScrollTemplates([{ listId: 'testPhotos', dataSource: photoList }]);
    await templates.loadTemplates([
      {
        listId: 'testList',
        dataSource: itemList,
        clickBinding: testPageForm.openRow,
        searchable: true,
        fixedHeaders: true,
        pullFunc: loadItems,
      },
      { listId: 'testRoomList', dataSource: roomList, clickBinding: testPageForm.pickRoom },
    ]);
  },

  /** At every visit. */
  show(): void {
    navigate.setTitle('Catalogue', true);
    // The chosen part is kept in the state between visits. It goes to choosePart too, which sets
    // the refresh that belongs to it.
    groups.setGroupIndex('testParts', state.part);
    testPageForm.choosePart(state.part);
    loadItems();
    lists.setList(photoList, rooms);
  },

  choosePart(position: number): void {
    state.part = position;
    // Only the first part has something to refresh. For the others, undefined takes the place of
    // the function set before.
    lists.setRefresh(position === 0 ? () => loadItems() : undefined);
  },

  // The positions stand for the usual list, a very long one and an empty one. A position beyond
  // these gives undefined, and so the default of 40.
  chooseCount: (position: number): void => loadItems([40, 5000, 0][position]),

  /** Marks the row and opens its buttons. */
  openRow({ item }: RowEvent<Item>): void {
    // The buttons of the previous row must be closed first, because getSelected gives the new row
    // once that is selected.
    lists.collapseSelection('testButtons', lists.getSelected());
    lists.searchListSelect({ item });
    lists.expandSelection(item, {
      classname: 'testButtons',
      txt: (row: Item) =>
        buttonGroup('testRowGroup', ['Edit', 'Delete'], (position) => testPageForm.act(position, row)),
    });
  },

  // The positions follow the button names in openRow: 0 is "Edit" and 1 is "Delete".
  act(position: number, item: Item): void {
    groups.resetGroup('testRowGroup');
    if (position === 0) testPageForm.edit(item);
    else void testPageForm.remove(item);
  },

  hold: ({ dataItem }: { dataItem?: Item | string }): void =>
    message.popup(typeof dataItem === 'object' ? dataItem.name : ''),

  edit(item: Item): void {
    // With a copy, the row in the list stays unchanged if the editor is closed without saving.
    state.item = { ...item };
    state.nameError = '';
    modals.open('testItem');
  },

  // Taking a slice instead of the first element means that nothing opens when the list is empty.
  editFirst: (): void => itemList.view.slice(0, 1).forEach(testPageForm.edit),

  fill(part: Partial<typeof state.fields>): void {
    state.fields = { ...state.fields, ...part };
  },

  emailError: (): string =>
    /.@.+\../.test(state.fields.email) ? '' : 'Type the whole address, such as kim@example.com.',

  change(part: Partial<Item>): void {
    state.item = { ...state.item, ...part };
    state.nameError = '';
  },

  // An empty name stops here, with the editor still open. Otherwise the row with the same tableID
  // is replaced by a merged copy, and the whole list is set again, so that a new room also moves
  // the item to another group.
  save(): void {
    const { item } = state;
    state.nameError = item.name ? '' : 'Say what it is, such as "Sofa".';
    if (state.nameError) return;
    showItems(itemList.rows.map((row) => (row.tableID === item.tableID ? { ...row, ...item } : row)));
    modals.close('testItem');
  },

  async remove(item: Item): Promise<void> {
    const answer = await message.confirm('Delete %1?', {
      title: 'Delete Item',
      buttons: ['Delete', 'Keep'],
      params: item.name,
      danger: true,
    });
    // Answers count from 1, so 1 is "Delete". Any other answer keeps the item.
    if (answer !== 1) return;
    showItems(itemList.rows.filter((row) => row.tableID !== item.tableID));
    message.popup('Deleted');
  },

  /** A second modal: the one beneath stays as it is, and gets the answer. */
  openRooms(answer: (room: string) => unknown): void {
    lists.setList(roomList, rooms);
    // The row arrives from pickRoom through closeLookup, and the caller gets just its name.
    modals.openLookup('testRooms', (room) => answer((room as Room).name));
  },

  pickRoom: ({ dataItem }: RowEvent<Room>): void => modals.closeLookup(dataItem),
};
