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

/** The field for an employee, for expenses and requests for leave. */
export const employeeField: DynamicModalField<JobLine> = {
  text: 'Name',
  value: 'rcno', // in these lines, this column has the name of the employee, not a number
  disabled: true,
  desc: 'Employee Code',
  lookup: { filter: 'Payemp', column: 'cdesc', line: 'cdesc' },
  validate: { req: true },
};

/**
 * Returns the IDs of the person who gets the money back for an expense. If several people have this name, there are no
 * IDs, unless it is the name of the user.
 */
function findPayeeIds(name = ''): Partial<JobLine> {
  const peopleWithName = getBufferList('Payemp').filter(({ cdesc }) => cdesc === name);
  const onlyPerson = peopleWithName.length === 1 ? peopleWithName[0] : undefined;
  const payee = current.user.cdesc === name ? current.user : onlyPerson;
  return payee ? { inid: payee.inid, payid: payee.payid } : {};
}

/** Checks that the expense has a date, and that it is not in the future. */
const validateDate = ({ rcdateiso }: Partial<JobLine>) => ({
  result: !!rcdateiso && rcdateiso <= dates.toIso(),
  msg: 'Please enter the day on which it was paid.',
});

/** Opens the form in which the user enters an expense, such as fuel or parking. */
async function addExpense(): Promise<void> {
  const result = await dynamicModal.open<JobLine>({
    title: 'Add Expense',
    table: 'Remcost',
    item: { rcno: current.user.cdesc }, // the name of the user
    draftKey: 'expense',
    preSave: (row) => ({
      ...row,
      ...completeDates(row),
      ...findPayeeIds(row.rcno),
      rctype: 'Expense',
      rcunique: crypto.randomUUID(),
      rcactcost: row.rcinsvalue, // the entered amount, in the column from which the server gets it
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

/** The page with the expenses that the crew has paid with their own money. */
export const expenseForm = { expenses, add: addExpense, show: load, hide: (): void => expenses.clear() };
