/*
 * Lists the expenses entered on this device and offers a button to add one. The form owns the
 * rows; a tap selects the row in that same list.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { JobLine } from '#database/rows';
import { expenseForm } from '#forms/timesheet/own/expenseForm';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const template = {
  // Number() accepts an amount stored as text or as a number, and toFixed gives it two decimals
  // before strings.num formats it: 12.5 becomes "12.50", and an empty text "0.00".
  row: ({ rcno: person, rcdesc: description, rcdateiso: date, rcactcost: amount }: JobLine) => html`
    <div><b>${translate(description)}</b><span class="sub">${person} · ${dates.display(date)}</span></div>
    <b>${strings.num(Number(amount).toFixed(2))}</b>`,
};

const { expenses } = expenseForm;

export default page(
  expenseForm,
  { title: 'Expenses' },
  () => html`
    ${toolbar([{ text: 'Add', icon: 'plus', primary: true, run: expenseForm.add }])}
    ${list('expenseList', { rows: expenses, template, onTap: (row) => expenses.select(row), emptyText: 'No expenses have been entered on this device.' })}`,
);
