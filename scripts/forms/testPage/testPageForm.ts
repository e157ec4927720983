import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { createState } from '#session/current';
import { type SampleItem, sampleRooms, showItemDialog } from './testItemDialog';

const furniture = ['Sofa, three seats', 'Wardrobe', 'Book box', 'Lamp', 'Piano, upright'];

const makeItem = (_: unknown, position: number): SampleItem => ({
  tableID: position + 1,
  name: `${position + 1}. ${furniture[position % furniture.length]}`,
  room: sampleRooms[position % sampleRooms.length] ?? '',
  quantity: String((position % 3) + 1),
  volume: '1.85',
});

const items = new DataSource<SampleItem>({
  group: { by: 'room' },
  sort: [{ by: 'tableID', as: 'number' }],
  search: ['name', 'room'],
});

/** What the page shows. Set a field, and what is drawn from it follows. */
export const state = createState({
  part: 'List',
  fields: {
    text: '',
    email: 'kim@',
    date: '',
    room: '',
    isFragile: false,
    isInsured: true,
  },
});

/** In a real screen the rows come from a record module: `await items.load(remcost.get(filter))`. */
const load = (length = 40) => items.set(Array.from({ length }, makeItem));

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

/** The catalogue of the view kit's parts. */
export const testPageForm = {
  items,
  commands,

  show({ visit }: PageEvent): void {
    load();
    visit.addEffect(() => visit.setRefresh(state.part === 'List' ? load : undefined));
  },

  hide: (): void => items.clear(),

  /** Marks the row, which opens its buttons. */
  open: (item: SampleItem): void => items.toggleSelected(item),

  async edit(item: SampleItem): Promise<void> {
    const changed = await showItemDialog(item);
    if (changed) items.upsert(changed);
  },

  async remove(item: SampleItem): Promise<void> {
    const answer = await message.confirm('Delete %1?', {
      title: 'Delete Item',
      buttons: ['Delete', 'Keep'],
      params: item.name,
      danger: true,
    });
    if (answer !== 1) return;
    items.remove(item);
    message.popup('Deleted');
  },

  updateFields(part: Partial<typeof state.fields>): void {
    state.fields = { ...state.fields, ...part };
  },

  emailError: (): string =>
    /.@.+\../.test(state.fields.email) ? '' : 'Type the whole address, such as kim@example.com.',
};
