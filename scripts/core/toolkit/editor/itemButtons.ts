import { message } from '#core/view/layers/message';
import { database, type TableName } from '#database/database';
import { remcost } from '#records/items/remcost';
import { VOIDED } from '#records/items/voided';
import { translate } from '#session/language/translation';
import type { Agreed, DynamicModalDescription } from './description';

/** A button that acts on the record. What is typed in the form is stored first, unless the record goes with it. */
export interface Action {
  text: string;
  danger?: boolean;
  deletes?: boolean;
  /** Asks where it has to, and answers what is to be done. */
  agreed(): Agreed | Promise<Agreed>;
}

const marks = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

const isSure = (question: string, title: string, name: string): Promise<boolean> =>
  message.agrees(question, { title, danger: true, about: translate(name) });

function markButtons({ buttons = {}, item }: DynamicModalDescription, id: number): Action[] {
  return marks
    .filter(([mark]) => id && buttons[mark])
    .map(([mark, sets, clears]) => {
      const isSet = item[`rc${mark}`] === 'Y';
      const request = { id, checked: 'N', [mark]: isSet ? 'N' : 'Y' };
      const agreed = async () => () => remcost.checked(request, buttons.checkListCurrent?.());
      return { text: isSet ? clears : sets, agreed };
    });
}

async function voiding(id: number, name = ''): Promise<Agreed> {
  if (!id || !(await isSure('Are you sure you want to void this item?', 'Void Item', name))) return undefined;
  return () => remcost.save({ tableID: id, rcdesc: VOIDED });
}

async function deletion(table: TableName | undefined, id: number, name = ''): Promise<Agreed> {
  if (!table || !id || !(await isSure('Are you sure you want to delete this Item?', 'Delete Item?', name)))
    return undefined;
  return () => database.del(table, id);
}

/** What can be done to the record besides saving it. */
export function itemButtons(description: DynamicModalDescription): Action[] {
  const { buttons = {}, table, item, voidOverride, deleteOverride } = description;
  const { defaults, setVoid, del } = buttons;
  const id = (table && Number(item.tableID)) || 0;
  const voids = voidOverride ?? (setVoid !== undefined && (() => voiding(id, setVoid)));
  const deletes = deleteOverride ?? (del !== undefined && (() => deletion(table, id, del)));
  return [
    ...markButtons(description, id),
    ...(defaults ? [{ text: 'Default to Room', agreed: () => defaults }] : []),
    ...(voids ? [{ text: 'Void', danger: true, agreed: voids }] : []),
    ...(deletes ? [{ text: 'Delete', danger: true, deletes: true, agreed: deletes }] : []),
  ];
}
