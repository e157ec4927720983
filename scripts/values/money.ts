import { Decimal } from 'decimal.js';
import { type Numeric, toNumberText } from './units';

type Amount = Numeric | Decimal;

/** Returns a stored amount as a number that can be calculated with exactly. Anything that isn't a number becomes 0. */
export const toDecimal = (value: Amount): Decimal =>
  Decimal.isDecimal(value) ? value : new Decimal(toNumberText(value));

/** Formats a price per unit. It has two to four decimals, because a kilometre may cost 0.385. */
export const formatRate = (value: Amount): string => {
  const rate = toDecimal(value).toDecimalPlaces(4);
  return rate.toFixed(Math.max(2, rate.decimalPlaces()));
};

/** Returns an amount with two decimals and a decimal point. 0.005 becomes "0.01", and there is no "-0.00". */
export const toTwoDecimals = (value: Amount): string => toDecimal(value).toDecimalPlaces(2).toFixed(2);

/** Returns the exact sum of amounts. Anything that isn't a number counts as 0. */
export const sum = (values: readonly Amount[]): Decimal =>
  values.reduce<Decimal>((total, value) => total.plus(toDecimal(value)), toDecimal(0));

/**
 * Returns a stored amount without the tax that it contains. The tax is rounded first, as it is shown. Otherwise amount
 * and tax could add up to a cent more.
 */
export const subtractTax = (value: Amount, tax: Amount): string =>
  toTwoDecimals(toDecimal(value).minus(toTwoDecimals(tax)));

/** Returns the tax on an amount without tax. The rate is in per cent. */
export const taxOn = (net: Amount, taxRate: Amount): Decimal => toDecimal(net).times(toDecimal(taxRate)).div(100);

/**
 * Returns the tax on a line of an invoice, from its amount without tax (`net`) and its tax rate. If the line has no tax
 * rate, multiplies the tax of one piece by the quantity.
 */
export const taxOnQuantity = (
  net: Decimal,
  taxRate: string | undefined,
  taxPerUnit: Amount,
  quantity: Amount,
): Decimal => (taxRate ? taxOn(net, taxRate) : toDecimal(taxPerUnit).times(toDecimal(quantity)));

/** Returns the tax that an amount contains. The rate is in per cent. */
export const includedTax = (value: Amount, taxRate: Amount): string =>
  toTwoDecimals(toDecimal(value).times(toDecimal(taxRate)).div(toDecimal(taxRate).plus(100)));

export const addTax = (net: Amount, tax: Amount): string => toTwoDecimals(sum([net, tax]));
