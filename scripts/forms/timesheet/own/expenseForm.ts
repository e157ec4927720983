import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { DynamicModalField } from '#core/toolkit/editor/field';
import { DataSource } from '#core/view/lists/dataSource';
import type { Remcost } from '#database/rows';
import { completeDates } from '#records/items/itemDates';
import { remcost } from '#records/items/remcost';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';

const expenses = new DataSource<Remcost>({ sort: [{ by: 'rcdateiso' }] });

const load = () => expenses.load(remcost.getType('Expense'));

export const employeeField: DynamicModalField<Remcost> = {
  text: 'Name',
  value: 'rcno',
  disabled: true,
  desc: 'Employee Code',
  lookup: { filter: 'Payemp', column: 'cdesc', line: 'cdesc' },
  validate: { req: true },
};

/** By these the office knows who gets the money back. Of two people with one name, only the user is certain. */
function payee(name = ''): Partial<Remcost> {
  const staff = getBufferList('Payemp').filter(({ cdesc }) => cdesc === name);
  const person = current.user.cdesc === name ? current.user : staff.length === 1 ? staff[0] : undefined;
  return person ? { inid: person.inid, payid: person.payid } : {};
}

const wasMade = ({ rcdateiso }: Partial<Remcost>) => ({
  result: !!rcdateiso && rcdateiso <= dates.toIso(),
  msg: 'Please enter the day on which it was paid.',
});

async function add(): Promise<void> {
  const answer = await dynamicModal.open<Remcost>({
    title: 'Add Expense',
    table: 'Remcost',
    item: { rcno: current.user.cdesc },
    draftKey: 'expense',
    // The office is not sent `rcinsvalue` of a costing line: it learns the amount as the line's cost.
    preSave: (row) => ({
      ...row,
      ...completeDates(row),
      ...payee(row.rcno),
      rctype: 'Expense',
      rcunique: crypto.randomUUID(),
      rcactcost: row.rcinsvalue,
    }),
    values: [
      employeeField,
      {
        text: 'Date',
        value: 'rcdate',
        type: 'date',
        desc: 'Date of Expense',
        validate: { func: wasMade },
      },
      {
        text: 'Expense',
        value: 'rcdesc',
        disabled: true,
        desc: 'Fuel, Parking, etc.',
        lookup: { filter: 'Credprod', column: 'cdesc', line: 'cdesc' },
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
  if (answer) await load();
}

/** What the crew has paid for out of its own pocket. */
export const expenseForm = { expenses, add, show: load, hide: (): void => expenses.clear() };
