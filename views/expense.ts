import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import type { Remcost } from '#database/rows';
import { expenseForm } from '#forms/timesheet/own/expenseForm';
import { dates } from '#session/formats/dates';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const template = {
  row: ({ rcno, rcdesc, rcdateiso, rcactcost }: Remcost) => html`
    <div><b>${translate(rcdesc)}</b><span class="sub">${rcno} · ${dates.display(rcdateiso)}</span></div>
    <b>${strings.num(Number(rcactcost).toFixed(2))}</b>`,
};

const { expenses } = expenseForm;

/** The page with the expenses that the crew has paid with their own money. */
export default page(
  expenseForm,
  { title: 'Expenses' },
  () => html`
    ${toolbar([{ text: 'Add', icon: 'plus', primary: true, run: expenseForm.add }])}
    ${list('expenseList', { rows: expenses, template, onTap: (row) => expenses.select(row), emptyText: 'No expenses have been entered on this device.' })}`,
);
