import type { Decimal } from 'decimal.js';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { addTax, formatRate, subtractTax, sum, taxOn, taxOnQuantity, toDecimal, toTwoDecimals } from '#values/money';

/**
 * The price of a charge or cost. In the form, the rate and the value are without tax. In the database, both include it:
 * see `toFormPrice` and `toStoredPrice`.
 */
export interface LinePrice {
  qty: string;
  /** The price of one. */
  rate: string;
  rateTax: string;
  /** The price of the whole quantity. */
  value: string;
  tax: string;
  /** The tax rate in per cent. */
  taxRate: string;
  /** The value with its tax. */
  gross: string;
}

export type PriceChange = Partial<LinePrice>;

const isPricePending = ({ rate, value }: LinePrice): boolean => rate === PRICE_PENDING && value === PRICE_PENDING;

export function toFormPrice({ rate, rateTax, value, tax }: Omit<LinePrice, 'gross'>) {
  if (!rate || !value) return { rate: PRICE_PENDING, value: PRICE_PENDING, gross: '' };
  return {
    rate: formatRate(toDecimal(rate).minus(toTwoDecimals(rateTax))),
    value: subtractTax(value, tax),
    gross: value,
  };
}

/** `net` is the exact value without tax. */
function createPriceChange(price: LinePrice, rate: string, net: Decimal, value = toTwoDecimals(net)): PriceChange {
  if (isPricePending(price)) return {};
  const tax = taxOn(net, price.taxRate);
  const rateTax = taxOn(rate, price.taxRate);
  return { rate, value, tax: toTwoDecimals(tax), rateTax: toTwoDecimals(rateTax), gross: addTax(value, tax) };
}

export const recalculateFromRate = (price: LinePrice): PriceChange =>
  createPriceChange(price, price.rate, toDecimal(price.qty).times(toDecimal(price.rate)));

/** The rate isn't part of the returned change, because a colleague may change it at the same time. */
export function recalculateFromQuantity(price: LinePrice): PriceChange {
  if (isPricePending(price)) return {};
  const { qty, rate, rateTax, taxRate } = price;
  const net = toDecimal(qty).times(toDecimal(rate));
  const netTotal = toTwoDecimals(net);
  const tax = taxOnQuantity(net, taxRate, rateTax, qty);
  return { value: netTotal, tax: toTwoDecimals(tax), gross: addTax(netTotal, tax) };
}

export function recalculateFromValue(price: LinePrice): PriceChange {
  const value = toDecimal(price.value);
  const quantity = toDecimal(price.qty);
  const rate = toTwoDecimals(quantity.isZero() ? 0 : value.div(quantity));
  return createPriceChange(price, rate, value, price.value);
}

export function recalculateWithTaxRate(price: LinePrice, taxRate: string): PriceChange {
  if (isPricePending(price)) return { taxRate };
  const tax = taxOn(price.value, taxRate).toFixed();
  const rateTax = taxOn(price.rate, taxRate).toFixed();
  return { taxRate, tax, rateTax, gross: addTax(price.value, tax) };
}

export interface PriceEdit {
  entered: PriceChange;
  recalculate(price: LinePrice): PriceChange;
}

export function applyPriceEdits(price: LinePrice, priceEdits: readonly PriceEdit[]): LinePrice {
  const newPrice = { ...price };
  for (const { entered, recalculate } of priceEdits) {
    Object.assign(newPrice, entered);
    Object.assign(newPrice, recalculate(newPrice));
  }
  return newPrice;
}

/** The tax on the rate is rounded first, because another tax code can give it more than two decimals. */
export const toStoredPrice = ({ rate, rateTax, gross }: LinePrice): PriceChange => ({
  rate: gross && formatRate(sum([rate, toTwoDecimals(rateTax)])),
  value: gross,
});
