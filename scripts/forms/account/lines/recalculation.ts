import { UNPRICED } from '#records/items/adding/itemFigures';
import { amount, cents, taxIn, withoutTax, withTax } from '#values/money';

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
  /** The stored price of one, with its tax: it counts until another is entered, for without the tax it was rounded. */
  each?: string;
}

export type Edited = Partial<Figures>;

const isUnpriced = ({ rate, value }: Figures): boolean => rate === UNPRICED && value === UNPRICED;

const taxOn = (net: Parameters<typeof amount>[0], taxRate: string) => amount(net).times(amount(taxRate)).div(100);

/** What the editor shows of a stored line. */
export function opened({ qty, rate, rateTax, value, tax }: Omit<Figures, 'gross'>) {
  if (!rate || !value) return { rate: UNPRICED, value: UNPRICED, gross: '' };
  const isProduct = cents(amount(qty).times(amount(rate))) === cents(value);
  return {
    rate: withoutTax(rate, rateTax),
    value: withoutTax(value, tax),
    gross: value,
    ...(isProduct && { each: rate }),
  };
}

/** What follows from a new rate, or from a new value. */
export function recalculated(figures: Figures, mode: 'rate' | 'value'): Edited {
  if (isUnpriced(figures)) return {};
  const qty = amount(figures.qty);
  const rate = mode === 'rate' ? figures.rate : cents(qty.isZero() ? 0 : amount(figures.value).div(qty));
  const net = mode === 'rate' ? qty.times(amount(rate)) : amount(figures.value);
  const value = mode === 'rate' ? cents(net) : figures.value;
  const tax = taxOn(net, figures.taxRate);
  const rateTax = cents(taxOn(rate, figures.taxRate));
  return { rate, value, tax: cents(tax), rateTax, gross: withTax(value, tax), each: '' };
}

/** What follows from a new quantity. */
export function counted(figures: Figures): Edited {
  if (!figures.each) return recalculated(figures, 'rate');
  const gross = cents(amount(figures.qty).times(amount(figures.each)));
  const tax = taxIn(gross, figures.taxRate);
  return { gross, tax, value: withoutTax(gross, tax) };
}

/** What follows from another tax code. */
export function taxed(figures: Figures, taxRate: string): Edited {
  if (isUnpriced(figures)) return { taxRate };
  const tax = taxOn(figures.value, taxRate).toFixed();
  const rateTax = taxOn(figures.rate, taxRate).toFixed();
  return { taxRate, tax, rateTax, gross: withTax(figures.value, tax), each: '' };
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
