import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import type { ConfirmedAction, DynamicModalDescription } from './description';

/** A button that acts on the record. What is typed in the form is stored first, unless the record goes with it. */
export interface ItemAction {
  text: string;
  danger?: boolean;
  isDeletion?: boolean;
  /** Asks where it has to, and answers what is to be done. */
  confirm(): ConfirmedAction | Promise<ConfirmedAction>;
}

const marks = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

function markButtons({ buttons = {}, item }: DynamicModalDescription, id: number): ItemAction[] {
  return marks
    .filter(([mark]) => id && buttons[mark])
    .map(([mark, sets, clears]) => {
      const isSet = item[`rc${mark}`] === 'Y';
      const request = { id, [mark]: isSet ? 'N' : 'Y' };
      const confirm = async () => () => remcost.checked(request, buttons.checkListCurrent?.());
      return { text: isSet ? clears : sets, confirm };
    });
}

async function deletion(table: TableName | undefined, id: number, name: string): Promise<ConfirmedAction> {
  const asked = { title: 'Delete Item?', danger: true, subject: translate(name) };
  if (!table || !id || !(await message.askYesNo('Are you sure you want to delete this Item?', asked))) return undefined;
  return () => database.del(table, id);
}

/** What can be done to the record besides saving it. */
export function itemButtons(description: DynamicModalDescription): ItemAction[] {
  const { buttons = {}, table, item, voidOverride, deleteOverride } = description;
  const { del } = buttons;
  const id = (table && Number(item.tableID)) || 0;
  const deletes = deleteOverride ?? (del !== undefined && (() => deletion(table, id, del)));
  return [
    ...markButtons(description, id),
    ...(voidOverride ? [{ text: 'Void', danger: true, confirm: voidOverride }] : []),
    ...(deletes ? [{ text: 'Delete', danger: true, isDeletion: true, confirm: deletes }] : []),
  ];
}
