import { Decimal } from 'decimal.js';
import { type Numeric, numberText } from './units';

type Amount = Numeric | Decimal;

/** A stored amount, exactly; what is no number is 0. */
export const amount = (value: Amount): Decimal => (Decimal.isDecimal(value) ? value : new Decimal(numberText(value)));

/** The price of one: a kilometre may cost 0.385. */
export const rateOf = (value: Amount): string => {
  const exact = amount(value).toDecimalPlaces(4);
  return exact.toFixed(Math.max(2, exact.decimalPlaces()));
};

/** With two decimals and a point. Halves go away from zero, and nothing is ever "-0.00". */
export const cents = (value: Amount): string => amount(value).toDecimalPlaces(2).toFixed(2);

export const sum = (values: readonly Amount[]): Decimal =>
  values.reduce<Decimal>((total, value) => total.plus(amount(value)), amount(0));

/** Stored amounts include their tax. It counts as it is shown, or half a cent of it would be charged twice. */
export const withoutTax = (value: Amount, tax: Amount): string => cents(amount(value).minus(cents(tax)));

export const taxOn = (net: Amount, taxRate: Amount): Decimal => amount(net).times(amount(taxRate)).div(100);

/** The tax on several of a thing. The office need not say by which rate it has taxed a line. */
export const taxOnAll = (net: Decimal, taxRate: string | undefined, taxOfEach: Amount, quantity: Amount): Decimal =>
  taxRate ? taxOn(net, taxRate) : amount(taxOfEach).times(amount(quantity));

/** The tax that an amount has in it, at so many per cent. */
export const taxIn = (value: Amount, taxRate: Amount): string =>
  cents(amount(value).times(amount(taxRate)).div(amount(taxRate).plus(100)));

export const withTax = (net: Amount, tax: Amount): string => cents(sum([net, tax]));
