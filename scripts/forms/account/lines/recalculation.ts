import { UNPRICED } from '#records/items/adding/itemFigures';
import { amount, cents, withoutTax, withTax } from '#values/money';

/** A line's figures. Rate and value include their tax where they are stored, and are without it in the editor. */
export interface Figures {
  qty: string;
  rate: string;
  rateTax: string;
  value: string;
  tax: string;
  taxRate: string;
}

export type Edited = Partial<Figures & { gross: string }>;

const isUnpriced = ({ rate, value }: Figures): boolean => rate === UNPRICED && value === UNPRICED;

const taxOn = (net: Parameters<typeof amount>[0], taxRate: string) => amount(net).times(amount(taxRate)).div(100);

/** What the editor shows of a stored line. */
export function opened({ rate, rateTax, value, tax }: Figures): Edited {
  if (!rate || !value) return { rate: UNPRICED, value: UNPRICED, gross: '' };
  return { rate: withoutTax(rate, rateTax), value: withoutTax(value, tax), gross: value };
}

/** What follows from a new quantity or rate, or from a new value. */
export function recalculated(figures: Figures, mode: 'rate' | 'value'): Edited {
  if (isUnpriced(figures)) return {};
  const qty = amount(figures.qty);
  const rate = mode === 'rate' ? figures.rate : cents(qty.isZero() ? 0 : amount(figures.value).div(qty));
  const product = qty.times(amount(rate));
  const value = mode === 'rate' ? cents(product) : figures.value;
  const tax = taxOn(product, figures.taxRate);
  return { rate, value, tax: cents(tax), rateTax: cents(taxOn(rate, figures.taxRate)), gross: withTax(value, tax) };
}

/** What follows from another tax code. */
export function taxed(figures: Figures, taxRate: string): Edited {
  if (isUnpriced(figures)) return { taxRate };
  const tax = taxOn(figures.value, taxRate).toFixed();
  return { taxRate, tax, rateTax: taxOn(figures.rate, taxRate).toFixed(), gross: withTax(figures.value, tax) };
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

/** What is stored of the editor's amounts. */
export function stored({ rate, rateTax, value, tax }: Figures): Edited {
  if (rate === UNPRICED || value === UNPRICED) return { rate: '', value: '' };
  return { rate: withTax(rate, rateTax), value: withTax(value, tax) };
}
