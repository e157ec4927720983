import { createRowLookup, type DynamicModalField, dynamicModal, type Form } from '#core/toolkit/editor/dynamicModal';
import { database } from '#database/database';
import type { Costs, Custinvd } from '#database/rows';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { productTax } from '#records/account/prices';
import { code } from '#records/codes/code';
import { translateOfficeText } from '#session/language/translation';
import {
  applySteps,
  type EditStep,
  type FigureChanges,
  type LineFigures,
  recalculateFromQuantity,
  recalculateFromRate,
  recalculateFromValue,
  recalculateWithTaxRate,
  toEditorFigures,
  toStoredFigures,
} from './recalculation';

type Line = Custinvd & Costs & { grossValue: string };
type Column = keyof Line;
type Role = keyof LineFigures;

/** A charge and a cost are the same thing in other columns. */
interface Kind {
  title: string;
  table: 'Custinvd' | 'Costs';
  read(tableID: number): Promise<Partial<Line>[]>;
  leading: DynamicModalField<Line>[];
  columns: Record<Role, Column>;
}

const charge: Kind = {
  title: 'Edit Charge',
  table: 'Custinvd',
  read: custinvd.getByTid,
  leading: [
    { text: 'Description', value: 'ciddesc', getText: true, group: 'Charges' },
    { text: 'Type', value: 'cidtype', disabled: true, groupClass: 'hideable detailsHide' },
    { text: 'Date', value: 'ciddate', type: 'date' },
  ],
  columns: {
    qty: 'cidqty',
    rate: 'cidrate',
    rateTax: 'cidratetax',
    value: 'cidvalue',
    tax: 'cidtax',
    taxRate: 'cidtaxrate',
    gross: 'grossValue',
  },
};

const cost: Kind = {
  title: 'Edit Cost',
  table: 'Costs',
  read: costs.getByTid,
  leading: [{ text: 'Description', value: 'costsdesc', getText: true, group: 'Costs' }],
  columns: {
    qty: 'costsqtyest',
    rate: 'costspricerate',
    rateTax: 'costspriceratetax',
    value: 'costspriceest',
    tax: 'costspricetax',
    taxRate: 'costspricetaxrate',
    gross: 'grossValue',
  },
};

const rolesOf = ({ columns }: Kind) => Object.entries(columns) as [Role, Column][];

const cellsOf = (kind: Kind, edited: FigureChanges) =>
  rolesOf(kind).flatMap(([role, column]) => (edited[role] === undefined ? [] : [[column, edited[role]] as const]));

async function taxCodes() {
  const entries = (await code.getByType('Tax', 'ccode')).map(({ ccode, cdesc, ccost }) => ({
    ccode,
    ccost,
    cdesc: `${cdesc} (${ccost}%)`,
  }));
  return [...new Map(entries.map((entry) => [`${entry.ccode} ${entry.cdesc}`, entry])).values()];
}

/** `steps` gets what is done to these figures in the form, in its order. */
function fieldsOf(kind: Kind, figures: LineFigures, steps: EditStep[]): DynamicModalField<Line>[] {
  const { qty, rate, rateTax, value, tax, taxRate } = kind.columns;
  const follow = (form: Form<Line>, rule: EditStep['recalculate'], role?: Role) => {
    steps.push({ recalculate: rule, entered: role ? { [role]: form.get(kind.columns[role]) } : {} });
    for (const [name, text] of cellsOf(kind, applySteps(figures, steps))) form.set(name, text);
  };
  const onChange = (role: Role, rule: EditStep['recalculate']) => (form: Form<Line>) => follow(form, rule, role);
  const taxSelect = createRowLookup<Awaited<ReturnType<typeof taxCodes>>[number], Line>(taxCodes, {
    column: 'ccode',
    short: 'ccode',
    line: 'cdesc',
    func({ row }, form) {
      follow(form, (now) => recalculateWithTaxRate(now, row.ccost));
      return row.ccode;
    },
  });
  // A step has a text shown with the user's decimal separator.
  const workedOut = { disabled: true, step: '1' };
  return [
    { text: 'Quantity', value: qty, type: 'number', onChange: onChange('qty', recalculateFromQuantity) },
    { text: 'Rate', value: rate, type: 'number', allowNegative: true, onChange: onChange('rate', recalculateFromRate) },
    { text: 'Rate Tax', value: rateTax, ...workedOut },
    {
      text: 'Net Value',
      value,
      type: 'number',
      allowNegative: true,
      onChange: onChange('value', recalculateFromValue),
    },
    { text: 'Tax Code', value: 'gstcode', disabled: true, lookup: taxSelect },
    { text: 'Tax', value: tax, ...workedOut },
    { text: 'Tax Rate', value: taxRate, hidden: true },
    { text: 'Gross Value', value: 'grossValue', ...workedOut },
  ];
}

function shownOf(kind: Kind, line: Partial<Line>): LineFigures {
  const cells = rolesOf(kind).map(([role, column]) => [role, line[column] ?? '']);
  const figures: LineFigures = Object.fromEntries(cells);
  // The office may say no more of a tax than its code.
  const taxRate = figures.taxRate || productTax({ ctax: line.gstcode }).ccost || '';
  return { ...figures, taxRate, ...toEditorFigures(figures) };
}

/**
 * What was done in the form is done to the line as it now stands: the office may have sent another price meanwhile.
 * Amounts that nobody touched are not written: the way through their net form and back could move a cent.
 */
function changesOf(kind: Kind, row: Partial<Line>, changed: readonly Column[], now: Partial<Line>, steps: EditStep[]) {
  const columns = changed.filter((column) => !Object.values(kind.columns).includes(column));
  if (columns.includes('ciddate')) columns.push('ciddateiso');
  const before = shownOf(kind, now);
  const after = applySteps(before, steps);
  const moved = rolesOf(kind).filter(([role]) => role !== 'gross' && after[role] !== before[role]);
  const isMoved = (...roles: Role[]) => moved.some(([role]) => roles.includes(role));
  const { rate, value } = toStoredFigures(after);
  return Object.fromEntries([
    ...columns.map((column) => [column, row[column]]),
    ...moved.map(([role, column]) => [column, after[role]]),
    // The tax in a rate goes with it, also where it stays.
    ...(isMoved('rate', 'rateTax')
      ? [...cellsOf(kind, { rate, rateTax: after.rateTax }), ['_enteredColumns', [kind.columns.rateTax]]]
      : []),
    ...(isMoved('value', 'tax') ? cellsOf(kind, { value }) : []),
  ]) as Partial<Line>;
}

async function edit(kind: Kind, tableID: number): Promise<void> {
  const [line] = await kind.read(tableID);
  if (!line) return;
  const [figures, steps] = [shownOf(kind, line), [] as EditStep[]];
  await dynamicModal.open<Line>({
    title: kind.title,
    table: kind.table,
    item: { ...line, ...Object.fromEntries(cellsOf(kind, figures)) },
    values: [...kind.leading, ...fieldsOf(kind, figures, steps)],
    buttons: { del: translateOfficeText(line.ciddesc ?? line.costsdesc ?? '') },
    async saveOverride(row, _item, changed) {
      if (!changed.length) return undefined;
      const [now = line] = await kind.read(tableID);
      return database.save(kind.table, { ...changesOf(kind, row, changed, now, steps), tableID });
    },
  });
}

export const editCharge = (tableID: number): Promise<void> => edit(charge, tableID);
export const editCost = (tableID: number): Promise<void> => edit(cost, tableID);
