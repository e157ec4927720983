import { type DynamicModalField, dynamicModal, type Form, lookupOver } from '#core/toolkit/editor/dynamicModal';
import { database } from '#database/database';
import type { Costs, Custinvd } from '#database/rows';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { type Edited, type Figures, opened, recalculated, stored, taxed } from './recalculation';

type Line = Custinvd & Costs & { grossValue: string };
type Column = keyof Line;

/** A charge and a cost are the same thing in other columns. */
interface Kind {
  title: string;
  table: 'Custinvd' | 'Costs';
  read(tableID: number): Promise<Partial<Line>[]>;
  leading: DynamicModalField<Line>[];
  columns: Record<keyof Edited, Column>;
}

const charge: Kind = {
  title: 'Edit Charge',
  table: 'Custinvd',
  read: custinvd.getByTid,
  leading: [
    { text: 'Description', value: 'ciddesc', group: 'Charges' },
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
  leading: [{ text: 'Description', value: 'costsdesc', group: 'Costs' }],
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

const figuresOf = ({ columns }: Kind, read: (column: Column) => unknown) =>
  Object.fromEntries(Object.entries(columns).map(([role, column]) => [role, read(column) ?? ''])) as unknown as Figures;

const cellsOf = ({ columns }: Kind, edited: Edited): [Column, string][] =>
  Object.entries(edited).map(([role, text]) => [columns[role as keyof Edited], text]);

async function taxCodes() {
  const entries = (await code.getByType('Tax', 'ccode')).map(({ ccode, cdesc, ccost }) => ({
    ccode,
    ccost,
    cdesc: `${cdesc} (${ccost}%)`,
  }));
  return [...new Map(entries.map((entry) => [`${entry.ccode} ${entry.cdesc}`, entry])).values()];
}

function fieldsOf(kind: Kind): DynamicModalField<Line>[] {
  const { qty, rate, rateTax, value, tax, taxRate } = kind.columns;
  const follow = (form: Form<Line>, rule: (figures: Figures) => Edited) => {
    for (const [column, text] of cellsOf(kind, rule(figuresOf(kind, form.get)))) form.set(column, text);
  };
  const qtyRateUpdate = (form: Form<Line>) => follow(form, (figures) => recalculated(figures, 'rate'));
  const qtyValueUpdate = (form: Form<Line>) => follow(form, (figures) => recalculated(figures, 'value'));
  const taxSelect = lookupOver<Awaited<ReturnType<typeof taxCodes>>[number], Line>(taxCodes, {
    column: 'ccode',
    short: 'ccode',
    line: 'cdesc',
    func({ row }, form) {
      follow(form, (figures) => taxed(figures, row.ccost));
      return row.ccode;
    },
  });
  // A step has a text shown with the user's decimal separator.
  const workedOut = { disabled: true, step: '1' };
  return [
    ...kind.leading,
    { text: 'Quantity', value: qty, type: 'number', onChange: qtyRateUpdate },
    { text: 'Rate', value: rate, type: 'number', allowNegative: true, onChange: qtyRateUpdate },
    { text: 'Rate Tax', value: rateTax, ...workedOut },
    { text: 'Net Value', value, type: 'number', allowNegative: true, onChange: qtyValueUpdate },
    { text: 'Tax Code', value: 'gstcode', disabled: true, lookup: taxSelect },
    { text: 'Tax', value: tax, ...workedOut },
    { text: 'Tax Rate', value: taxRate, hidden: true },
    { text: 'Gross Value', value: 'grossValue', ...workedOut },
  ];
}

/** Amounts that nobody touched are not written: the way through their net form and back could move a cent. */
function changesOf(kind: Kind, row: Partial<Line>, changed: readonly Column[]): Partial<Line> {
  const { rate, rateTax, value, tax } = kind.columns;
  const isRepriced = [rate, rateTax, value, tax].some((column) => changed.includes(column));
  const columns = changed.flatMap((column): Column[] => (column === 'ciddate' ? [column, 'ciddateiso'] : [column]));
  return Object.fromEntries([
    ...columns.filter((column) => column !== 'grossValue').map((column) => [column, row[column]]),
    ...(isRepriced ? cellsOf(kind, stored(figuresOf(kind, (column) => row[column]))) : []),
  ]);
}

async function edit(kind: Kind, tableID: number): Promise<void> {
  const [line] = await kind.read(tableID);
  if (!line) return;
  const net = cellsOf(kind, opened(figuresOf(kind, (column) => line[column])));
  await dynamicModal.open<Line>({
    title: kind.title,
    table: kind.table,
    item: { ...line, ...Object.fromEntries(net) },
    values: fieldsOf(kind),
    buttons: { del: line.ciddesc ?? line.costsdesc },
    saveOverride: (row, _item, changed) =>
      changed.length ? database.save(kind.table, { ...changesOf(kind, row, changed), tableID }) : undefined,
  });
}

export const editCharge = (tableID: number): Promise<void> => edit(charge, tableID);
export const editCost = (tableID: number): Promise<void> => edit(cost, tableID);
