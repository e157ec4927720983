import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import type { ConfirmedAction, DynamicModalDescription } from './description';

/**
 * A button that does something with the row of a form, such as "Missing". The entered values are saved first, unless
 * the button deletes the row.
 */
export interface ItemAction {
  text: string;
  danger?: boolean;
  isDeletion?: boolean;
  /** Asks the user for confirmation, if this is necessary. Returns the function that does the work. */
  confirm(): ConfirmedAction | Promise<ConfirmedAction>;
}

/**
 * The problems that an item of the inventory can have. For each one: the option that shows its button, and the text of
 * the button that reports the problem or, if there is one already, clears it.
 */
const problems = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

/** Returns the buttons with which the user reports that an item is missing, for example, or that it was found. */
function createProblemButtons({ buttons = {}, item }: DynamicModalDescription, id: number): ItemAction[] {
  return problems
    .filter(([problem]) => id && buttons[problem])
    .map(([problem, setText, clearText]) => {
      // For each problem, there is a column such as `rcmissing`, with "Y" or "N".
      const isSet = item[`rc${problem}`] === 'Y';
      const request = { id, [problem]: isSet ? 'N' : 'Y' };
      // This needs no question, so `confirm` returns the function that stores the change (`checked`) at once.
      const confirm = async () => () => remcost.checked(request, buttons.checkListCurrent?.());
      return { text: isSet ? clearText : setText, confirm };
    });
}

/** Asks whether to delete a row, such as an item. Returns the function that does this, or undefined for "no". */
async function confirmDeletion(table: TableName | undefined, id: number, name: string): Promise<ConfirmedAction> {
  if (!table || !id) return undefined;
  const options = { title: 'Delete Item?', danger: true, subject: translate(name) };
  const isConfirmed = await message.askYesNo('Are you sure you want to delete this Item?', options);
  return isConfirmed ? () => database.del(table, id) : undefined;
}

/**
 * Returns the buttons of a form that do something else with its row than saving it: "Missing" and similar problems of
 * an inventory item, "Void", and "Delete".
 */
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
