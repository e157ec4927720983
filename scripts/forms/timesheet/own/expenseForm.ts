/*
 * Lets the user enter a cost that was paid and lists the stored expenses by date. The dialog's row
 * is completed just before it is saved, with the date columns, the IDs of the payee and a copy of
 * the amount, and then the list is loaded again. `show` fills the shared list and `hide` empties
 * it. The field for the employee is also used by the leave form.
 */
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { DynamicModalField } from '#core/toolkit/editor/field';
import { DataSource } from '#core/view/lists/dataSource';
import type { JobLine } from '#database/rows';
import { completeDates } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

const expenses = new DataSource<JobLine>({ sort: [{ by: 'rcdateiso' }] });

const load = () => expenses.load(remcost.getType('Expense'));

export const employeeField: DynamicModalField<JobLine> = {
  text: 'Name',
  value: 'rcno',
  disabled: true,
  desc: 'Employee Code',
  lookup: { filter: 'Payemp', column: 'cdesc', line: 'cdesc' },
  validate: { req: true },
};

/** If several people have this name, there are no IDs, unless it is the name of the user. */
function findPayeeIds(name = ''): Partial<JobLine> {
  const peopleWithName = getBufferList('Payemp').filter(({ cdesc }) => cdesc === name);
  const onlyPerson = peopleWithName.length === 1 ? peopleWithName[0] : undefined;
  const payee = current.user.cdesc === name ? current.user : onlyPerson;
  // The empty object adds no columns when `preSave` spreads it, so a name that fits nobody, or
  // several people, is saved without IDs.
  return payee ? { inid: payee.inid, payid: payee.payid } : {};
}

/**
 * ISO dates can be compared as text: "2024-03-09" is less than "2024-03-10". Today is accepted,
 * while a later day or a missing date is refused.
 */
const validateDate = ({ rcdateiso }: Partial<JobLine>) => ({
  result: !!rcdateiso && rcdateiso <= dates.toIso(),
  msg: 'Please enter the day on which it was paid.',
});

async function addExpense(): Promise<void> {
  const result = await dynamicModal.open<JobLine>({
    title: 'Add Expense',
    table: 'Remcost',
    item: { rcno: current.user.cdesc },
    draftKey: 'expense',
    // Later entries win, so the completed dates and the payee's IDs replace what the form holds in
    // these columns. The IDs are looked up here and not on opening, because they have to fit the
    // name that is finally in the row.
    preSave: (row) => ({
      ...row,
      ...completeDates(row),
      ...findPayeeIds(row.rcno),
      rctype: 'Expense',
      rcunique: crypto.randomUUID(),
      rcactcost: row.rcinsvalue, // the server gets the amount from this column
    }),
    values: [
      employeeField,
      {
        text: 'Date',
        value: 'rcdate',
        type: 'date',
        desc: 'Date of Expense',
        validate: { func: validateDate },
      },
      {
        text: 'Expense',
        value: 'rcdesc',
        disabled: true,
        desc: 'Fuel, Parking, etc.',
        lookup: { filter: 'Credprod', column: 'cdesc', line: 'cdesc' }, // the office's list of kinds of costs
        validate: { req: true },
      },
      {
        text: 'Value',
        value: 'rcinsvalue',
        type: 'decimal',
        desc: 'Value of Expense',
        validate: { req: true, gt: 5, lt: 1000 },
      },
      { text: 'Details', value: 'rcitemcomment', type: 'area', desc: 'Details of the expense' },
    ],
  });
  if (result) await load();
}

export const expenseForm = { expenses, add: addExpense, show: load, hide: (): void => expenses.clear() };
