import type { Decimal } from 'decimal.js';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { addTax, formatRate, subtractTax, sum, taxOn, taxOnQuantity, toDecimal, toTwoDecimals } from '#values/money';

/** A line's figures. Rate and value include their tax where they are stored, and are without it in the editor. */
export interface LineFigures {
  qty: string;
  rate: string;
  rateTax: string;
  value: string;
  tax: string;
  taxRate: string;
  /** The value with its tax. */
  gross: string;
}

export type FigureChanges = Partial<LineFigures>;

const isUnpriced = ({ rate, value }: LineFigures): boolean => rate === PRICE_PENDING && value === PRICE_PENDING;

/** What the editor shows of a stored line. */
export function toEditorFigures({ rate, rateTax, value, tax }: Omit<LineFigures, 'gross'>) {
  if (!rate || !value) return { rate: PRICE_PENDING, value: PRICE_PENDING, gross: '' };
  return {
    rate: formatRate(toDecimal(rate).minus(toTwoDecimals(rateTax))),
    value: subtractTax(value, tax),
    gross: value,
  };
}

function priced(figures: LineFigures, rate: string, net: Decimal, value = toTwoDecimals(net)): FigureChanges {
  if (isUnpriced(figures)) return {};
  const [tax, rateTax] = [taxOn(net, figures.taxRate), taxOn(rate, figures.taxRate)];
  return { rate, value, tax: toTwoDecimals(tax), rateTax: toTwoDecimals(rateTax), gross: addTax(value, tax) };
}

/** What follows from a new rate. */
export const recalculateFromRate = (figures: LineFigures): FigureChanges =>
  priced(figures, figures.rate, toDecimal(figures.qty).times(toDecimal(figures.rate)));

/** What follows from a new quantity. The price of one stays: a colleague may be changing it. */
export function recalculateFromQuantity(figures: LineFigures): FigureChanges {
  if (isUnpriced(figures)) return {};
  const { qty, rate, rateTax, taxRate } = figures;
  const net = toDecimal(qty).times(toDecimal(rate));
  const [value, tax] = [toTwoDecimals(net), taxOnQuantity(net, taxRate, rateTax, qty)];
  return { value, tax: toTwoDecimals(tax), gross: addTax(value, tax) };
}

/** What follows from a new value. */
export function recalculateFromValue(figures: LineFigures): FigureChanges {
  const [value, qty] = [toDecimal(figures.value), toDecimal(figures.qty)];
  return priced(figures, toTwoDecimals(qty.isZero() ? 0 : value.div(qty)), value, figures.value);
}

/** What follows from another tax code. */
export function recalculateWithTaxRate(figures: LineFigures, taxRate: string): FigureChanges {
  if (isUnpriced(figures)) return { taxRate };
  const tax = taxOn(figures.value, taxRate).toFixed();
  const rateTax = taxOn(figures.rate, taxRate).toFixed();
  return { taxRate, tax, rateTax, gross: addTax(figures.value, tax) };
}

/** What the user has entered, and what follows from it. */
export interface EditStep {
  entered: FigureChanges;
  recalculate(figures: LineFigures): FigureChanges;
}

/** The figures once all of this has been done to them. */
export function applySteps(figures: LineFigures, steps: readonly EditStep[]): LineFigures {
  const after = { ...figures };
  for (const { entered, recalculate } of steps) {
    Object.assign(after, entered);
    Object.assign(after, recalculate(after));
  }
  return after;
}

/** What is stored of the editor's amounts; nothing of a line without a price. A picked tax has all its digits. */
export const toStoredFigures = ({ rate, rateTax, gross }: LineFigures): FigureChanges => ({
  rate: gross && formatRate(sum([rate, toTwoDecimals(rateTax)])),
  value: gross,
});
