import { Decimal } from 'decimal.js';
import { type Numeric, toNumberText } from './units';

/** Anything that isn't a number counts as 0. */
type Amount = Numeric | Decimal;

export const toDecimal = (value: Amount): Decimal =>
  Decimal.isDecimal(value) ? value : new Decimal(toNumberText(value));

/** A price per unit has two to four decimals, because a kilometre may cost 0.385. */
export const formatRate = (value: Amount): string => {
  const rate = toDecimal(value).toDecimalPlaces(4);
  return rate.toFixed(Math.max(2, rate.decimalPlaces()));
};

/** 0.005 becomes "0.01", and there is no "-0.00". */
export const toTwoDecimals = (value: Amount): string => toDecimal(value).toDecimalPlaces(2).toFixed(2);

export const sum = (values: readonly Amount[]): Decimal =>
  values.reduce<Decimal>((total, value) => total.plus(toDecimal(value)), toDecimal(0));

/** The tax is rounded first, as it is shown. Otherwise amount and tax could add up to a cent more. */
export const subtractTax = (value: Amount, tax: Amount): string =>
  toTwoDecimals(toDecimal(value).minus(toTwoDecimals(tax)));

/** The rate is in per cent. */
export const taxOn = (net: Amount, taxRate: Amount): Decimal => toDecimal(net).times(toDecimal(taxRate)).div(100);

export const taxOnQuantity = (
  net: Decimal,
  taxRate: string | undefined,
  taxPerUnit: Amount,
  quantity: Amount,
): Decimal => (taxRate ? taxOn(net, taxRate) : toDecimal(taxPerUnit).times(toDecimal(quantity)));

/** The `value` includes the tax. */
export const includedTax = (value: Amount, taxRate: Amount): string =>
  toTwoDecimals(toDecimal(value).times(toDecimal(taxRate)).div(toDecimal(taxRate).plus(100)));

export const addTax = (net: Amount, tax: Amount): string => toTwoDecimals(sum([net, tax]));
