import { Decimal } from 'decimal.js';
import { varcheck } from './varcheck';

/** Anything that isn't a number counts as 0. */
export type Numeric = number | string | null | undefined;

/** Calculates with so many digits that products aren't rounded. */
const ExactDecimal = Decimal.clone({ precision: 200, rounding: Decimal.ROUND_HALF_UP });

const CUBIC_FEET_PER_CUBIC_METRE = '35.3146667';
/** The warehouse calculates with this rounded factor. */
const WAREHOUSE_POUNDS_PER_KILOGRAM = 2.205;

export const toNumberText = (value: Numeric): string => (varcheck.isNum(value) && String(value).trim()) || '0';

const toExactDecimal = (value: Numeric): Decimal => new ExactDecimal(toNumberText(value));

/** Without `decimals`, the result isn't rounded. */
export const product = (value: Numeric, factor: Numeric, decimals?: number): string => {
  const result = toExactDecimal(value).times(toExactDecimal(factor));
  return decimals === undefined ? result.toFixed() : result.toFixed(decimals);
};

/** The result has at least two decimals. */
export function exactProduct(value: Numeric, factor: Numeric): string {
  const result = toExactDecimal(value).times(toExactDecimal(factor));
  return result.toFixed(Math.max(2, result.decimalPlaces()));
}

const millimetresPerUnit: Record<string, number | undefined> = { mm: 1, cm: 10, in: 25.4, meters: 1000, feet: 304.8 };

const divide = (dividend: Decimal, divisor: Decimal.Value): Decimal => dividend.div(divisor).toDecimalPlaces(20);

/** "Inches" is the same as "in", and an unknown unit counts as millimetres. */
const getMillimetres = (unit: string): number => millimetresPerUnit[unit.toLowerCase().replace(/^in.*/, 'in')] ?? 1;

/** Metres and feet need four, so that no millimetre is lost. */
export const lengthDecimals = (unit: string): number => (getMillimetres(unit) > 100 ? 4 : 2);

export function convertLength(length: Numeric, unitIn: string, unitOut: string, decimals: number): string {
  const value = toExactDecimal(length);
  if (unitIn === unitOut) return value.toFixed(decimals);
  return divide(value.times(getMillimetres(unitIn)), getMillimetres(unitOut)).toFixed(decimals);
}

/**
 * Converts cubic metres to cubic feet (`toFeet`), or back. Without `decimals`, the result isn't rounded.
 *
 * A volume that was converted before may be slightly too small, such as 1.00499999999. So it is first rounded to 9
 * decimals. Otherwise the result would be 1.00 and not 1.01.
 */
export function convertVolume(volume: Numeric, toFeet: boolean, decimals?: number): string {
  const value = toExactDecimal(volume);
  const converted = toFeet ? value.times(CUBIC_FEET_PER_CUBIC_METRE) : divide(value, CUBIC_FEET_PER_CUBIC_METRE);
  return decimals === undefined ? converted.toFixed() : converted.toDecimalPlaces(9).toFixed(decimals);
}

export const toMillimetres = (length: Numeric, unit: string): string =>
  toExactDecimal(length).times(getMillimetres(unit)).toFixed();

/** Returns cubic feet if the `unit` is "Feet", otherwise cubic metres. All lengths are in millimetres. */
export function boxVolume(dimensions: Numeric[], padding: Numeric[], unit: string): string {
  const unitsPerMillimetre = divide(toExactDecimal(1), millimetresPerUnit[unit.toLowerCase()] ?? 1000);
  return dimensions
    .map((dimension, index) => toExactDecimal(dimension).plus(toExactDecimal(padding[index])).times(unitsPerMillimetre))
    .reduce((volume, dimension) => volume.times(dimension))
    .toFixed(2);
}

/** Is more exact than the factor of the warehouse, because these weights are stored with items or shown for them. */
export const POUNDS_PER_KILOGRAM = 2.20462;

/** If only one of the weights is known, the other one is calculated. */
export function completeWeights(kilograms: Numeric, pounds: Numeric): [kilograms: string, pounds: string] {
  const kilogramNumber = varcheck.getValidParseFloatValue(kilograms);
  const poundNumber = varcheck.getValidParseFloatValue(pounds);
  return [
    kilogramNumber || !poundNumber ? String(kilograms ?? '') : (poundNumber / POUNDS_PER_KILOGRAM).toFixed(2),
    poundNumber || !kilogramNumber ? String(pounds ?? '') : (kilogramNumber * POUNDS_PER_KILOGRAM).toFixed(2),
  ];
}

export const kgsToPounds = (kilograms: Numeric): string =>
  (varcheck.getValidParseFloatValue(kilograms) * WAREHOUSE_POUNDS_PER_KILOGRAM).toFixed(2);

export const poundsToKgs = (pounds: Numeric): string =>
  (varcheck.getValidParseFloatValue(pounds) / WAREHOUSE_POUNDS_PER_KILOGRAM).toFixed(2);
