import type { Decimal } from 'decimal.js';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { amount, cents, rateOf, sum, taxOn, taxOnAll, withoutTax, withTax } from '#values/money';

/** A line's figures. Rate and value include their tax where they are stored, and are without it in the editor. */
export interface Figures {
  qty: string;
  rate: string;
  rateTax: string;
  value: string;
  tax: string;
  taxRate: string;
  /** The value with its tax. */
  gross: string;
}

export type Edited = Partial<Figures>;

const isUnpriced = ({ rate, value }: Figures): boolean => rate === UNPRICED && value === UNPRICED;

/** What the editor shows of a stored line. */
export function opened({ rate, rateTax, value, tax }: Omit<Figures, 'gross'>) {
  if (!rate || !value) return { rate: UNPRICED, value: UNPRICED, gross: '' };
  return { rate: rateOf(amount(rate).minus(cents(rateTax))), value: withoutTax(value, tax), gross: value };
}

function priced(figures: Figures, rate: string, net: Decimal, value = cents(net)): Edited {
  if (isUnpriced(figures)) return {};
  const [tax, rateTax] = [taxOn(net, figures.taxRate), taxOn(rate, figures.taxRate)];
  return { rate, value, tax: cents(tax), rateTax: cents(rateTax), gross: withTax(value, tax) };
}

/** What follows from a new rate. */
export const byRate = (figures: Figures): Edited =>
  priced(figures, figures.rate, amount(figures.qty).times(amount(figures.rate)));

/** What follows from a new quantity. The price of one stays: a colleague may be changing it. */
export function counted(figures: Figures): Edited {
  if (isUnpriced(figures)) return {};
  const { qty, rate, rateTax, taxRate } = figures;
  const net = amount(qty).times(amount(rate));
  const [value, tax] = [cents(net), taxOnAll(net, taxRate, rateTax, qty)];
  return { value, tax: cents(tax), gross: withTax(value, tax) };
}

/** What follows from a new value. */
export function byValue(figures: Figures): Edited {
  const [value, qty] = [amount(figures.value), amount(figures.qty)];
  return priced(figures, cents(qty.isZero() ? 0 : value.div(qty)), value, figures.value);
}

/** What follows from another tax code. */
export function taxed(figures: Figures, taxRate: string): Edited {
  if (isUnpriced(figures)) return { taxRate };
  const tax = taxOn(figures.value, taxRate).toFixed();
  const rateTax = taxOn(figures.rate, taxRate).toFixed();
  return { taxRate, tax, rateTax, gross: withTax(figures.value, tax) };
}

/** What the user has entered, and what follows from it. */
export interface Step {
  entered: Edited;
  rule(figures: Figures): Edited;
}

/** The figures once all of this has been done to them. */
export function replayed(figures: Figures, steps: readonly Step[]): Figures {
  const after = { ...figures };
  for (const { entered, rule } of steps) {
    Object.assign(after, entered);
    Object.assign(after, rule(after));
  }
  return after;
}

/** What is stored of the editor's amounts; nothing of a line without a price. A picked tax has all its digits. */
export const stored = ({ rate, rateTax, gross }: Figures): Edited => ({
  rate: gross && rateOf(sum([rate, cents(rateTax)])),
  value: gross,
});
