import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import type { DynamicModalDescription, Outcome } from './description';

/** A button that writes: the form stays open until its work calls `end`. */
export interface Writing {
  text: string;
  danger?: boolean;
  /** The form's own entries are stored before it: why a piece is missing is typed, then "Missing" is tapped. */
  savesFirst?: boolean;
  work(end: (how: Outcome['how']) => void): unknown;
}

const marks = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

const isSure = (question: string, title: string): Promise<boolean> => message.agrees(question, { title, danger: true });

function markButtons({ buttons = {}, item }: DynamicModalDescription, id: number): Writing[] {
  return marks
    .filter(([mark]) => id && buttons[mark])
    .map(([mark, sets, clears]) => {
      const isSet = item[`rc${mark}`] === 'Y';
      const request = { id, checked: 'N', [mark]: isSet ? 'N' : 'Y' };
      return {
        text: isSet ? clears : sets,
        savesFirst: true,
        work: (end) => remcost.checked(request, buttons.checkListCurrent).then(() => end('done')),
      };
    });
}

const voidButton = ({ voidOverride }: DynamicModalDescription, id: number): Writing => ({
  text: 'Void',
  danger: true,
  async work(end) {
    if (voidOverride) return voidOverride(() => end('done'));
    if (!id || !(await isSure('Are you sure you want to void this item?', 'Void Item'))) return;
    await remcost.save({ tableID: id, rcdesc: VOIDED });
    end('done');
  },
});

const deleteButton = ({ deleteOverride, table }: DynamicModalDescription, id: number): Writing => ({
  text: 'Delete',
  danger: true,
  async work(end) {
    if (deleteOverride) return deleteOverride(() => end('deleted'));
    if (!table || !id || !(await isSure('Are you sure you want to delete this Item?', 'Delete Item?'))) return;
    await database.del(table, id);
    end('deleted');
  },
});

/** What can be done to the record besides saving it. */
export function itemButtons(description: DynamicModalDescription): Writing[] {
  const { buttons = {}, table, item } = description;
  const id = (table && Number(item.tableID)) || 0;
  const toDefaults: Writing['work'] = async (end) => {
    await buttons.defaults?.();
    end('done');
  };
  return [
    ...markButtons(description, id),
    ...(buttons.defaults ? [{ text: 'Default to Room', work: toDefaults }] : []),
    ...(buttons.setVoid ? [voidButton(description, id)] : []),
    ...(buttons.del ? [deleteButton(description, id)] : []),
  ];
}
