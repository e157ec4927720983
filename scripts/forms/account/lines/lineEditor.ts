import { createRowLookup, type DynamicModalField, dynamicModal, type Form } from '#core/toolkit/editor/dynamicModal';
import { database } from '#database/database';
import type { Charge, CostLine } from '#database/rows';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { productTax } from '#records/account/prices';
import { code } from '#records/codes/code';
import { translateOfficeText } from '#session/language/translation';
import {
  applySteps,
  type EditStep,
  type LinePrice,
  type PriceChange,
  recalculateFromQuantity,
  recalculateFromRate,
  recalculateFromValue,
  recalculateWithTaxRate,
  toFormPrice,
  toStoredPrice,
} from './recalculation';

type Line = Charge & CostLine & { grossValue: string };
type Column = keyof Line;
type PriceField = keyof LinePrice;

/**
 * Describes the form of a charge on an invoice or of a cost in an offer. Both have the same values in different
 * columns.
 */
interface LineForm {
  title: string;
  table: 'Custinvd' | 'Costs';
  read(tableID: number): Promise<Partial<Line>[]>;
  /** The fields above the price. */
  firstFields: DynamicModalField<Line>[];
  /** The columns that hold the price. */
  columns: Record<PriceField, Column>;
}

/**
 * The form for a charge on an invoice. `firstFields` are the fields above the price, and `columns` are the columns of
 * the table "Custinvd" with the price.
 */
const chargeForm: LineForm = {
  title: 'Edit Charge',
  table: 'Custinvd',
  read: custinvd.getByTid,
  firstFields: [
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
    gross: 'grossValue', // only in the form
  },
};

/** The form for a cost in an offer to the customer. `columns` are the columns of the table "Costs" with the price. */
const costForm: LineForm = {
  title: 'Edit Cost',
  table: 'Costs',
  read: costs.getByTid,
  firstFields: [{ text: 'Description', value: 'costsdesc', getText: true, group: 'Costs' }],
  columns: {
    qty: 'costsqtyest',
    rate: 'costspricerate',
    rateTax: 'costspriceratetax',
    value: 'costspriceest',
    tax: 'costspricetax',
    taxRate: 'costspricetaxrate',
    gross: 'grossValue', // only in the form
  },
};

const priceColumnsOf = ({ columns }: LineForm) => Object.entries(columns) as [PriceField, Column][];

/** Returns the changed parts of a price with their columns, such as `['cidrate', '12.50']`. */
const toColumnValues = (kind: LineForm, change: PriceChange) =>
  priceColumnsOf(kind).flatMap(([field, column]) =>
    change[field] === undefined ? [] : [[column, change[field]] as const],
  );

/**
 * Reads the tax codes from which the user can choose, described as "Standard (20%)". Codes that occur several times are
 * listed once.
 */
async function readTaxCodes() {
  const storedCodes = await code.getByType('Tax', 'ccode');
  const taxCodes = storedCodes.map(({ ccode: taxCode, cdesc: name, ccost: taxRate }) => ({
    ccode: taxCode,
    ccost: taxRate,
    cdesc: `${name} (${taxRate}%)`,
  }));
  const taxCodesByText = new Map(taxCodes.map((row) => [`${row.ccode} ${row.cdesc}`, row]));
  return [...taxCodesByText.values()];
}

/**
 * Returns the form fields for the price of a charge or cost. When the user changes one, the others are recalculated.
 * Each change is also added to `steps`, so that it can be repeated on the latest price when the form is saved.
 */
function createPriceFields(kind: LineForm, price: LinePrice, steps: EditStep[]): DynamicModalField<Line>[] {
  const { qty, rate, rateTax, value, tax, taxRate } = kind.columns;
  const recalculateForm = (form: Form<Line>, recalculate: EditStep['recalculate'], changedField?: PriceField) => {
    const entered = changedField ? { [changedField]: form.get(kind.columns[changedField]) } : {};
    steps.push({ recalculate, entered });
    for (const [column, text] of toColumnValues(kind, applySteps(price, steps))) form.set(column, text);
  };
  const onChange = (changedField: PriceField, recalculate: EditStep['recalculate']) => (form: Form<Line>) =>
    recalculateForm(form, recalculate, changedField);
  const taxCodeLookup = createRowLookup<Awaited<ReturnType<typeof readTaxCodes>>[number], Line>(readTaxCodes, {
    column: 'ccode',
    short: 'ccode',
    line: 'cdesc',
    func({ row: taxCode }, form) {
      recalculateForm(form, (currentPrice) => recalculateWithTaxRate(currentPrice, taxCode.ccost));
      return taxCode.ccode;
    },
  });
  // The user can't edit these fields. With a `step`, the form shows the decimal separator of the user.
  const calculated = { disabled: true, step: '1' };
  return [
    { text: 'Quantity', value: qty, type: 'number', onChange: onChange('qty', recalculateFromQuantity) },
    { text: 'Rate', value: rate, type: 'number', allowNegative: true, onChange: onChange('rate', recalculateFromRate) },
    { text: 'Rate Tax', value: rateTax, ...calculated },
    {
      text: 'Net Value',
      value,
      type: 'number',
      allowNegative: true,
      onChange: onChange('value', recalculateFromValue),
    },
    { text: 'Tax Code', value: 'gstcode', disabled: true, lookup: taxCodeLookup },
    { text: 'Tax', value: tax, ...calculated },
    { text: 'Tax Rate', value: taxRate, hidden: true },
    { text: 'Gross Value', value: 'grossValue', ...calculated },
  ];
}

/** Returns the price of a stored line as the form shows it, without tax. */
function readFormPrice(kind: LineForm, line: Partial<Line>): LinePrice {
  const storedValues = priceColumnsOf(kind).map(([field, column]) => [field, line[column] ?? '']);
  const storedPrice: LinePrice = Object.fromEntries(storedValues);
  // Some lines only have a tax code. Then the tax rate is that of the code.
  const taxRate = storedPrice.taxRate || productTax({ ctax: line.gstcode }).ccost || '';
  return { ...storedPrice, taxRate, ...toFormPrice(storedPrice) };
}

/**
 * Returns the columns to save after the user has edited a charge or cost. The server may have sent another price while
 * the form was open. So the user's changes (`steps`) are repeated on the line as it is stored now. For example, a new
 * quantity is multiplied by the new price.
 *
 * Only amounts that have changed are saved. The others could differ by a cent, because the form converts and rounds
 * them.
 */
function createLineChange(
  kind: LineForm,
  formRow: Partial<Line>,
  changedColumns: readonly Column[],
  storedLine: Partial<Line>,
  steps: EditStep[],
) {
  const otherColumns = changedColumns.filter((column) => !Object.values(kind.columns).includes(column));
  if (otherColumns.includes('ciddate')) otherColumns.push('ciddateiso'); // the same date in another format
  const oldPrice = readFormPrice(kind, storedLine);
  const newPrice = applySteps(oldPrice, steps);
  const changedFields = priceColumnsOf(kind).filter(
    ([field]) => field !== 'gross' && newPrice[field] !== oldPrice[field],
  );
  const hasChanged = (...fields: PriceField[]) => changedFields.some(([field]) => fields.includes(field));
  const { rate, value } = toStoredPrice(newPrice);
  // The stored rate includes its tax, so both are always saved together.
  const rateColumns = hasChanged('rate', 'rateTax')
    ? [...toColumnValues(kind, { rate, rateTax: newPrice.rateTax }), ['_enteredColumns', [kind.columns.rateTax]]]
    : [];
  const valueColumns = hasChanged('value', 'tax') ? toColumnValues(kind, { value }) : [];
  return Object.fromEntries([
    ...otherColumns.map((column) => [column, formRow[column]]),
    ...changedFields.map(([field, column]) => [column, newPrice[field]]),
    ...rateColumns,
    ...valueColumns,
  ]) as Partial<Line>;
}

/**
 * Opens the form for a charge on an invoice, or for a cost in an offer. The form shows the price without tax, while the
 * stored price includes the tax.
 */
async function editLine(kind: LineForm, tableID: number): Promise<void> {
  const [line] = await kind.read(tableID);
  if (!line) return;
  const price = readFormPrice(kind, line);
  const steps: EditStep[] = [];
  await dynamicModal.open<Line>({
    title: kind.title,
    table: kind.table,
    item: { ...line, ...Object.fromEntries(toColumnValues(kind, price)) },
    values: [...kind.firstFields, ...createPriceFields(kind, price, steps)],
    buttons: { del: translateOfficeText(line.ciddesc ?? line.costsdesc ?? '') },
    async saveOverride(row, _item, changedColumns) {
      if (!changedColumns.length) return undefined;
      const [storedLine = line] = await kind.read(tableID);
      return database.save(kind.table, {
        ...createLineChange(kind, row, changedColumns, storedLine, steps),
        tableID,
      });
    },
  });
}

export const editCharge = (tableID: number): Promise<void> => editLine(chargeForm, tableID);
export const editCost = (tableID: number): Promise<void> => editLine(costForm, tableID);
