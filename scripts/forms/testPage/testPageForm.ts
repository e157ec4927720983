import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { createState } from '#session/current';
import { type SampleItem, sampleRooms, showItemDialog } from './testItemDialog';

const furniture = ['Sofa, three seats', 'Wardrobe', 'Book box', 'Lamp', 'Piano, upright'];

const createItem = (_: unknown, index: number): SampleItem => ({
  tableID: index + 1,
  name: `${index + 1}. ${furniture[index % furniture.length]}`,
  room: sampleRooms[index % sampleRooms.length] ?? '',
  quantity: String((index % 3) + 1),
  volume: '1.85',
});

const items = new DataSource<SampleItem>({
  group: { by: 'room' },
  sort: [{ by: 'tableID', as: 'number' }],
  search: ['name', 'room'],
});

export const testPageState = createState({
  selectedPart: 'List',
  fields: {
    text: '',
    email: 'kim@',
    date: '',
    room: '',
    isFragile: false,
    isInsured: true,
  },
});

/** On a real page, the rows come from the database: `await items.load(remcost.get(filter))`. */
const load = (count = 40) => items.set(Array.from({ length: count }, createItem));

const commands: Command[] = [
  { text: '40 rows', icon: 'plus', primary: true, run: () => load(40) },
  { text: '5,000 rows', run: () => load(5000) },
  { text: 'Rows', caption: () => String(items.rows.length), icon: 'filter', run: () => load(0) },
  {
    text: 'Last',
    icon: 'down',
    enabled: () => items.rows.length > 0,
    run: () => items.scrollToRow(items.visibleRows.at(-1)!),
  },
  { text: 'Photos', icon: 'camera', badge: 3, run: () => message.popup('Photos') },
];

export const testPageForm = {
  items,
  commands,

  show({ visit }: PageEvent): void {
    load();
    visit.addEffect(() => visit.setRefresh(testPageState.selectedPart === 'List' ? load : undefined));
  },

  hide: (): void => items.clear(),

  open: (item: SampleItem): void => items.toggleSelected(item),

  async edit(item: SampleItem): Promise<void> {
    const changedItem = await showItemDialog(item);
    if (changedItem) items.upsert(changedItem);
  },

  async remove(item: SampleItem): Promise<void> {
    const button = await message.confirm('Delete %1?', {
      title: 'Delete Item',
      buttons: ['Delete', 'Keep'],
      params: item.name,
      danger: true,
    });
    if (button !== 1) return;
    items.remove(item);
    message.popup('Deleted');
  },

  updateFields(values: Partial<typeof testPageState.fields>): void {
    testPageState.fields = { ...testPageState.fields, ...values };
  },

  emailError: (): string =>
    /.@.+\../.test(testPageState.fields.email) ? '' : 'Type the whole address, such as kim@example.com.',
};
