import { Decimal } from 'decimal.js';
import { varcheck } from './varcheck';

export type Numeric = number | string | null | undefined;

/** Precise enough for products to come out exact. */
const Exact = Decimal.clone({ precision: 200, rounding: Decimal.ROUND_HALF_UP });

const CUBIC_FEET_PER_METRE = '35.3146667';
const WAREHOUSE_POUNDS_PER_KILOGRAM = 2.205;

/** The number as its own text, so that no digit gets lost; what is no number is 0. */
export const toNumberText = (value: Numeric): string => (varcheck.isNum(value) && String(value).trim()) || '0';

const exact = (value: Numeric): Decimal => new Exact(toNumberText(value));

/** An amount times a volume or a price; without a number of decimals nothing is cut. */
export const product = (value: Numeric, factor: Numeric, decimals?: number): string => {
  const result = exact(value).times(exact(factor));
  return decimals === undefined ? result.toFixed() : result.toFixed(decimals);
};

/** The same with all its digits, and two decimals at least. */
export function exactProduct(value: Numeric, factor: Numeric): string {
  const result = exact(value).times(exact(factor));
  return result.toFixed(Math.max(2, result.decimalPlaces()));
}

const millimetres: Record<string, number | undefined> = { mm: 1, cm: 10, in: 25.4, meters: 1000, feet: 304.8 };

const quotient = (dividend: Decimal, divisor: Decimal.Value): Decimal => dividend.div(divisor).toDecimalPlaces(20);

/** Inches may be written out; a unit that nobody knows counts as millimetres. */
const lengthFactor = (unit: string): number => millimetres[unit.toLowerCase().replace(/^in.*/, 'in')] ?? 1;

/** What was typed in centimetres would be another length after two decimals of a metre or a foot. */
export const lengthDecimals = (unit: string): number => (lengthFactor(unit) > 100 ? 4 : 2);

export function convertLength(length: Numeric, unitIn: string, unitOut: string, decimals: number): string {
  const value = exact(length);
  if (unitIn === unitOut) return value.toFixed(decimals);
  return quotient(value.times(lengthFactor(unitIn)), lengthFactor(unitOut)).toFixed(decimals);
}

/** Between cubic metres and cubic feet; without a number of decimals nothing is cut. What was converted before lacks a trace. */
export function convertVolume(volume: Numeric, toFeet: boolean, decimals?: number): string {
  const value = exact(volume);
  const converted = toFeet ? value.times(CUBIC_FEET_PER_METRE) : quotient(value, CUBIC_FEET_PER_METRE);
  return decimals === undefined ? converted.toFixed() : converted.toDecimalPlaces(9).toFixed(decimals);
}

export const toMillimetres = (length: Numeric, unit: string): string =>
  exact(length).times(lengthFactor(unit)).toFixed();

/** The volume of a padded box, measured in millimetres, in the cube of a unit: of metres when nobody knows the unit. */
export function boxVolume(dimensions: Numeric[], padding: Numeric[], unit: string): string {
  const perMillimetre = quotient(exact(1), millimetres[unit.toLowerCase()] ?? 1000);
  return dimensions
    .map((dimension, place) => exact(dimension).plus(exact(padding[place])).times(perMillimetre))
    .reduce((volume, dimension) => volume.times(dimension))
    .toFixed(2);
}

/** More exact than what the warehouse converts with: these figures are kept with a line, or shown in its place. */
export const POUNDS_PER_KILOGRAM = 2.20462;

/** Many an office or catalogue knows only one of the two. */
export function completeWeights(kilograms: Numeric, pounds: Numeric): [kilograms: string, pounds: string] {
  const [kgs, lbs] = [varcheck.getValidParseFloatValue(kilograms), varcheck.getValidParseFloatValue(pounds)];
  return [
    kgs || !lbs ? String(kilograms ?? '') : (lbs / POUNDS_PER_KILOGRAM).toFixed(2),
    lbs || !kgs ? String(pounds ?? '') : (kgs * POUNDS_PER_KILOGRAM).toFixed(2),
  ];
}

export const kgsToPounds = (kilograms: Numeric): string =>
  (varcheck.getValidParseFloatValue(kilograms) * WAREHOUSE_POUNDS_PER_KILOGRAM).toFixed(2);

export const poundsToKgs = (pounds: Numeric): string =>
  (varcheck.getValidParseFloatValue(pounds) / WAREHOUSE_POUNDS_PER_KILOGRAM).toFixed(2);
