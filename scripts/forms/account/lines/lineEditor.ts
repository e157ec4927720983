import { createRowLookup, type DynamicModalField, dynamicModal, type Form } from '#core/toolkit/editor/dynamicModal';
import { database } from '#database/database';
import type { Charge, CostLine } from '#database/rows';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { productTax } from '#records/account/prices';
import { code } from '#records/codes/code';
import { translateOfficeText } from '#session/language/translation';
import {
  applyPriceEdits,
  type LinePrice,
  type PriceChange,
  type PriceEdit,
  recalculateFromQuantity,
  recalculateFromRate,
  recalculateFromValue,
  recalculateWithTaxRate,
  toFormPrice,
  toStoredPrice,
} from './recalculation';

/*
 * The form shows prices without tax, but they are stored with their tax. The stored price may change while the form is
 * open. So the edits of the user are collected (`priceEdits`), and repeated on the latest price when the form is saved.
 * For example, a new quantity is multiplied by the new price.
 */

/** `grossValue` is only shown in the form, and not stored. */
type Line = Charge & CostLine & { grossValue: string };
type Column = keyof Line;
type PriceField = keyof LinePrice;

/** A charge on an invoice and a cost in an offer have the same values in different columns. */
interface PricedLineType {
  title: string;
  table: 'Custinvd' | 'Costs';
  read(tableID: number): Promise<Partial<Line>[]>;
  /** The fields above the price. */
  firstFields: DynamicModalField<Line>[];
  columns: Record<PriceField, Column>;
}

const chargeType: PricedLineType = {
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
    gross: 'grossValue',
  },
};

const costType: PricedLineType = {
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
    gross: 'grossValue',
  },
};

const priceColumnsOf = ({ columns }: PricedLineType) => Object.entries(columns) as [PriceField, Column][];

const toColumnValues = (lineType: PricedLineType, change: PriceChange) =>
  priceColumnsOf(lineType).flatMap(([field, column]) =>
    change[field] === undefined ? [] : [[column, change[field]] as const],
  );

/** Codes that are stored several times are listed once. */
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

function createPriceFields(
  lineType: PricedLineType,
  price: LinePrice,
  priceEdits: PriceEdit[],
): DynamicModalField<Line>[] {
  const { qty, rate, rateTax, value, tax, taxRate } = lineType.columns;
  const recalculateForm = (form: Form<Line>, recalculate: PriceEdit['recalculate'], changedField?: PriceField) => {
    const entered = changedField ? { [changedField]: form.get(lineType.columns[changedField]) } : {};
    priceEdits.push({ recalculate, entered });
    for (const [column, text] of toColumnValues(lineType, applyPriceEdits(price, priceEdits))) form.set(column, text);
  };
  const onChange = (changedField: PriceField, recalculate: PriceEdit['recalculate']) => (form: Form<Line>) =>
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
  // With a `step`, the form shows the decimal separator of the user.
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

function readFormPrice(lineType: PricedLineType, line: Partial<Line>): LinePrice {
  const storedValues = priceColumnsOf(lineType).map(([field, column]) => [field, line[column] ?? '']);
  const storedPrice: LinePrice = Object.fromEntries(storedValues);
  // Some lines have a tax code, but no tax rate.
  const taxRate = storedPrice.taxRate || productTax({ ctax: line.gstcode }).ccost || '';
  return { ...storedPrice, taxRate, ...toFormPrice(storedPrice) };
}

/**
 * Only amounts that have changed are saved. The others could differ by a cent, because the form converts and rounds
 * them.
 */
function createLineChange(
  lineType: PricedLineType,
  formRow: Partial<Line>,
  changedColumns: readonly Column[],
  storedLine: Partial<Line>,
  priceEdits: PriceEdit[],
) {
  const otherColumns = changedColumns.filter((column) => !Object.values(lineType.columns).includes(column));
  if (otherColumns.includes('ciddate')) otherColumns.push('ciddateiso');
  const oldPrice = readFormPrice(lineType, storedLine);
  const newPrice = applyPriceEdits(oldPrice, priceEdits);
  const changedFields = priceColumnsOf(lineType).filter(
    ([field]) => field !== 'gross' && newPrice[field] !== oldPrice[field],
  );
  const hasChanged = (...fields: PriceField[]) => changedFields.some(([field]) => fields.includes(field));
  const { rate, value } = toStoredPrice(newPrice);
  // The stored rate includes its tax, so both are always saved together. With `_enteredColumns`, the tax replaces that
  // of a colleague, even if this user hasn't changed it.
  const rateColumns = hasChanged('rate', 'rateTax')
    ? [
        ...toColumnValues(lineType, { rate, rateTax: newPrice.rateTax }),
        ['_enteredColumns', [lineType.columns.rateTax]],
      ]
    : [];
  const valueColumns = hasChanged('value', 'tax') ? toColumnValues(lineType, { value }) : [];
  return Object.fromEntries([
    ...otherColumns.map((column) => [column, formRow[column]]),
    ...changedFields.map(([field, column]) => [column, newPrice[field]]),
    ...rateColumns,
    ...valueColumns,
  ]) as Partial<Line>;
}

async function editLine(lineType: PricedLineType, tableID: number): Promise<void> {
  const [line] = await lineType.read(tableID);
  if (!line) return;
  const price = readFormPrice(lineType, line);
  const priceEdits: PriceEdit[] = [];
  await dynamicModal.open<Line>({
    title: lineType.title,
    table: lineType.table,
    item: { ...line, ...Object.fromEntries(toColumnValues(lineType, price)) },
    values: [...lineType.firstFields, ...createPriceFields(lineType, price, priceEdits)],
    buttons: { del: translateOfficeText(line.ciddesc ?? line.costsdesc ?? '') },
    async saveOverride(row, _item, changedColumns) {
      if (!changedColumns.length) return undefined;
      const [storedLine = line] = await lineType.read(tableID);
      return database.save(lineType.table, {
        ...createLineChange(lineType, row, changedColumns, storedLine, priceEdits),
        tableID,
      });
    },
  });
}

export const editCharge = (tableID: number): Promise<void> => editLine(chargeType, tableID);
export const editCost = (tableID: number): Promise<void> => editLine(costType, tableID);
