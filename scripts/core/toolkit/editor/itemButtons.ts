import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import type { ConfirmedAction, DynamicModalDescription } from './description';

/** The entered values are saved first, unless the button deletes the row. */
export interface ItemAction {
  text: string;
  danger?: boolean;
  isDeletion?: boolean;
  /** Only asks the user if this is necessary. */
  confirm(): ConfirmedAction | Promise<ConfirmedAction>;
}

/** For each problem of an item: the option that shows its button, and the texts to report and to clear the problem. */
const problems = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

function createProblemButtons({ buttons = {}, item }: DynamicModalDescription, id: number): ItemAction[] {
  return problems
    .filter(([problem]) => id && buttons[problem])
    .map(([problem, setText, clearText]) => {
      const isSet = item[`rc${problem}`] === 'Y';
      const request = { id, [problem]: isSet ? 'N' : 'Y' };
      // No question is needed, so `confirm` returns the function that stores the change at once.
      const confirm = async () => () => remcost.checked(request, buttons.checkListCurrent?.());
      return { text: isSet ? clearText : setText, confirm };
    });
}

async function confirmDeletion(table: TableName | undefined, id: number, name: string): Promise<ConfirmedAction> {
  if (!table || !id) return undefined;
  const options = { title: 'Delete Item?', danger: true, subject: translate(name) };
  const isConfirmed = await message.askYesNo('Are you sure you want to delete this Item?', options);
  return isConfirmed ? () => database.del(table, id) : undefined;
}

export function itemButtons(description: DynamicModalDescription): ItemAction[] {
  const { buttons = {}, table, item, voidOverride, deleteOverride } = description;
  const { del: nameOfRow } = buttons;
  const id = (table && Number(item.tableID)) || 0;
  const defaultDelete = nameOfRow === undefined ? undefined : () => confirmDeletion(table, id, nameOfRow);
  const confirmDelete = deleteOverride ?? defaultDelete;
  return [
    ...createProblemButtons(description, id),
    ...(voidOverride ? [{ text: 'Void', danger: true, confirm: voidOverride }] : []),
    ...(confirmDelete ? [{ text: 'Delete', danger: true, isDeletion: true, confirm: confirmDelete }] : []),
  ];
}
