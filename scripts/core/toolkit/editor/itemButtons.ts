import { message } from '#core/view/dialogs/message';
import { database, type TableName } from '#database/database';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import type { ConfirmedAction, DynamicModalDescription } from './description';

/**
 * A button that does something with the row of the form, such as "Missing". What the user has entered is saved first,
 * unless the row is deleted.
 */
export interface ItemAction {
  text: string;
  danger?: boolean;
  isDeletion?: boolean;
  /** Asks the user for confirmation, if this is necessary. Returns the function that does the work. */
  confirm(): ConfirmedAction | Promise<ConfirmedAction>;
}

/**
 * The problems that an item can have: the name of the button's option, and its text to set and to clear the problem.
 */
const problems = [
  ['missing', 'Missing', 'Found'],
  ['notdelivered', 'Not Delivered', 'Delivered'],
  ['notcollected', 'Not Collected', 'Collected'],
] as const;

function createProblemButtons({ buttons = {}, item }: DynamicModalDescription, id: number): ItemAction[] {
  return problems
    .filter(([problem]) => id && buttons[problem])
    .map(([problem, setText, clearText]) => {
      // For each problem, there is a column such as `rcmissing`, with "Y" or "N".
      const isSet = item[`rc${problem}`] === 'Y';
      const request = { id, [problem]: isSet ? 'N' : 'Y' };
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

/** Returns the buttons that do something with the row of the form, besides saving it. */
export function itemButtons(description: DynamicModalDescription): ItemAction[] {
  const { buttons = {}, table, item, voidOverride, deleteOverride } = description;
  const { del: name } = buttons;
  const id = (table && Number(item.tableID)) || 0;
  const confirmDelete = deleteOverride ?? (name !== undefined && (() => confirmDeletion(table, id, name)));
  return [
    ...createProblemButtons(description, id),
    ...(voidOverride ? [{ text: 'Void', danger: true, confirm: voidOverride }] : []),
    ...(confirmDelete ? [{ text: 'Delete', danger: true, isDeletion: true, confirm: confirmDelete }] : []),
  ];
}
