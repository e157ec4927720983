import { Decimal } from 'decimal.js';
import { type Numeric, toNumberText } from './units';

type Amount = Numeric | Decimal;

/** A stored amount, exactly; what is no number is 0. */
export const toDecimal = (value: Amount): Decimal =>
  Decimal.isDecimal(value) ? value : new Decimal(toNumberText(value));

/** The price of one: a kilometre may cost 0.385. */
export const formatRate = (value: Amount): string => {
  const exact = toDecimal(value).toDecimalPlaces(4);
  return exact.toFixed(Math.max(2, exact.decimalPlaces()));
};

/** With two decimals and a point. Halves go away from zero, and nothing is ever "-0.00". */
export const toTwoDecimals = (value: Amount): string => toDecimal(value).toDecimalPlaces(2).toFixed(2);

export const sum = (values: readonly Amount[]): Decimal =>
  values.reduce<Decimal>((total, value) => total.plus(toDecimal(value)), toDecimal(0));

/** Stored amounts include their tax. It counts as it is shown, or half a cent of it would be charged twice. */
export const subtractTax = (value: Amount, tax: Amount): string =>
  toTwoDecimals(toDecimal(value).minus(toTwoDecimals(tax)));

export const taxOn = (net: Amount, taxRate: Amount): Decimal => toDecimal(net).times(toDecimal(taxRate)).div(100);

/** The tax on several of a thing. The office need not say by which rate it has taxed a line. */
export const taxOnQuantity = (
  net: Decimal,
  taxRate: string | undefined,
  taxOfEach: Amount,
  quantity: Amount,
): Decimal => (taxRate ? taxOn(net, taxRate) : toDecimal(taxOfEach).times(toDecimal(quantity)));

/** The tax that an amount has in it, at so many per cent. */
export const includedTax = (value: Amount, taxRate: Amount): string =>
  toTwoDecimals(toDecimal(value).times(toDecimal(taxRate)).div(toDecimal(taxRate).plus(100)));

export const addTax = (net: Amount, tax: Amount): string => toTwoDecimals(sum([net, tax]));
