import {
  boxVolume,
  completeWeights,
  convertLength,
  convertVolume,
  exactProduct,
  kgsToPounds,
  lengthDecimals,
  type Numeric,
  poundsToKgs,
  product,
  toMillimetres,
  toNumberText,
} from '#values/units';
import { varcheck } from '#values/varcheck';
import { getParameter, getSetting } from '../codes';
import { type CrateLine, cratePaddingOfLine, isCrate } from './crates';

const getValue = (settingName: string): string => getSetting(settingName).value;

/** Returns the unit in which the company stores lengths, such as "cm". */
const companyLengthUnit = (): string => getParameter('LinearMeasurement') || 'mm';
/** Returns the unit in which the user enters and sees lengths: their own one, or else the company's. */
export const lengthUnit = (): string => getValue('PreferredMeasure') || companyLengthUnit();

/**
 * Calculates the volume of an inventory item from its dimensions, including its crate. The dimensions are in the user's
 * unit, the result is in the company's unit. If a dimension is missing, returns the current volume of the item.
 */
function calcFromDims(
  line: CrateLine | null | undefined,
  _type: 'Volume',
  length: Numeric,
  width: Numeric,
  height: Numeric,
  padding?: Numeric,
): string {
  const dimensions = [length, width, height];
  if (!dimensions.every(varcheck.getValidParseFloatValue)) return line?.rccube ?? '0';
  const unit = lengthUnit();
  const millimetres = dimensions.map((dimension) => toMillimetres(dimension, unit));
  return boxVolume(millimetres, cratePaddingOfLine(line, unit, padding), getParameter('CF'));
}

/**
 * Converts a length between the unit of the database (the company's unit) and the unit of the user. `forDisplay`
 * converts for the user, otherwise for the database. `unitIn` and `unitOut` override the units.
 */
function calcMeasure(length: Numeric, forDisplay?: boolean, unitIn?: string, unitOut?: string): string {
  const userUnit = lengthUnit();
  const companyUnit = companyLengthUnit();
  if (userUnit === companyUnit && !unitIn && !unitOut) return toNumberText(length);
  const [defaultUnitIn, defaultUnitOut] = forDisplay ? [companyUnit, userUnit] : [userUnit, companyUnit];
  const targetUnit = unitOut || defaultUnitOut;
  const displayedDecimals = getValue('AllowDecimalsMeasurements') === 'No' ? 0 : 2;
  const decimals = forDisplay ? displayedDecimals : lengthDecimals(targetUnit);
  return convertLength(length, unitIn || defaultUnitIn, targetUnit, decimals);
}

const isUserInFeet = (): boolean => getValue('UserVolume') === 'Feet';
const isCompanyInFeet = (): boolean => getParameter('CF') === 'Feet';

/**
 * Converts a volume between cubic metres and cubic feet, if the user and the company have different units. For display,
 * it has two decimals. For the database, it keeps all of them, so that the user later sees the same volume again.
 */
function calcVolume(volume: Numeric, forDisplay?: boolean): string {
  const userInFeet = isUserInFeet();
  const companyInFeet = isCompanyInFeet();
  if (userInFeet === companyInFeet) return toNumberText(volume);
  return forDisplay ? convertVolume(volume, userInFeet, 2) : convertVolume(volume, companyInFeet);
}

/**
 * Returns the volume of several equal items, as it is stored. If the user has another unit than the company, all
 * decimals are kept, because 10 cubic feet are 0.28316846… cubic metres.
 */
const totalVolume = (volumeOfOne: Numeric, quantity: Numeric = 1): string =>
  isUserInFeet() === isCompanyInFeet() ? product(volumeOfOne, quantity, 2) : exactProduct(volumeOfOne, quantity);

/** The columns with the weights and volumes of jobs (`r…`), inventory items (`rc…`) and catalogue entries (`c…`). */
type MeasureColumn =
  | 'rlbs'
  | 'rkgs'
  | 'rmeters'
  | 'rclbs'
  | 'rckgs'
  | 'rccube'
  | 'rclbstotal'
  | 'rckgstotal'
  | 'rccubetot'
  | 'clbs'
  | 'ckgs';

type MeasuredRow = Partial<Record<MeasureColumn, string>>;

/** Where a kind of row has its weights, and what it shows to users who prefer neither pounds nor kilograms. */
interface MeasureSource {
  Lbs: MeasureColumn;
  Kgs: MeasureColumn;
  /** `companyWeights` is "L" if the company shows pounds, and "K" for kilograms. */
  getDefault(row: MeasuredRow, companyWeights: string): string | undefined;
}

/** Returns the total weight of a line in the company's unit, or its volume if the company shows no weights. */
function weightOrVolume(row: MeasuredRow, companyWeights: string, volume?: string): string | undefined {
  if (companyWeights === 'L') return row.rclbstotal;
  return companyWeights === 'K' ? row.rckgstotal : calcVolume(volume, true);
}

/**
 * The columns with the weights of jobs (`removal`), inventory items (`remcost` for a single piece, `remcostTotal` for
 * the whole quantity) and catalogue entries (`code`), and what a list shows if the user prefers no unit of weight.
 */
const measureSources: Record<'removal' | 'remcost' | 'remcostTotal' | 'code', MeasureSource> = {
  removal: { Lbs: 'rlbs', Kgs: 'rkgs', getDefault: (row) => row.rmeters },
  remcost: { Lbs: 'rclbs', Kgs: 'rckgs', getDefault: (row, weights) => weightOrVolume(row, weights, row.rccube) },
  remcostTotal: {
    Lbs: 'rclbstotal',
    Kgs: 'rckgstotal',
    getDefault: (row, weights) => weightOrVolume(row, weights, row.rccubetot),
  },
  code: { Lbs: 'clbs', Kgs: 'ckgs', getDefault: (row, weights) => (weights === 'L' ? row.clbs : row.ckgs) },
};

/** Returns by how much a tap on "+" or "−" changes a length. */
export const lengthStep = (): string => (getValue('AllowDecimalsMeasurements') === 'Yes' ? '0.01' : '1');

/** Returns the unit of weight, if the user prefers to see weights instead of volumes. */
export function preferredWeightUnit(): 'Lbs' | 'Kgs' | undefined {
  const preferredUnit = getValue('PreferredWeightDisplay');
  return preferredUnit === 'Lbs' || preferredUnit === 'Kgs' ? preferredUnit : undefined;
}

/** Returns the unit in which the user sees volumes. */
export const volumeUnit = (): string => (getValue('UserVolume') === 'Feet' ? 'ft3' : 'm3');

/**
 * Returns the unit of the inventory's totals. This is a weight if the user prefers one or the company shows weights,
 * otherwise a volume.
 */
export function inventoryTotalUnit(): string {
  const preferredUnit = preferredWeightUnit();
  if (preferredUnit) return preferredUnit;
  const companyWeights = getSetting('DisplayWeights').record.cvalue;
  if (companyWeights === 'L' || companyWeights === 'K') return companyWeights === 'L' ? 'Lbs' : 'Kgs';
  return volumeUnit();
}

/**
 * Returns the weight or the volume that a list shows for a job, an item or a catalogue entry. `kind` says which of
 * these the row is. If the user prefers no unit of weight, the settings of the company decide.
 */
function displayedMeasureOf(row: MeasuredRow | null | undefined, kind: keyof typeof measureSources): string {
  if (!row) return '';
  const preferredUnit = preferredWeightUnit();
  const { getDefault, ...columns } = measureSources[kind];
  // If only one of the weights is stored, the other one is calculated.
  const [Kgs, Lbs] = completeWeights(row[columns.Kgs], row[columns.Lbs]);
  if (preferredUnit) return { Kgs, Lbs }[preferredUnit];
  return getDefault(row, getSetting('DisplayWeights').record.cvalue) ?? '';
}

/** Returns the weight or the volume that a list shows for a row. "code.code" is for rows with a `code`. */
const userMeasure = (
  row: (MeasuredRow & { code?: MeasuredRow | null }) | null | undefined,
  kind: keyof typeof measureSources | 'code.code',
): string => (kind === 'code.code' ? displayedMeasureOf(row?.code, 'code') : displayedMeasureOf(row, kind));

/**
 * Converts a time such as "13:05" or "1305" to "1:05 PM", unless the user has selected the 24-hour clock. Returns an
 * empty text if the text isn't a time.
 */
function convertTime(time: string): string {
  if (getValue('Use24HourTime') === 'Yes' || /AM|PM|am|pm/.test(time)) return time;
  const [, hour, minutes] = /^(\d+):([^:]*)/.exec(time) ?? /^(\d\d)(\d\d)$/.exec(time) ?? [];
  if (!hour) return '';
  const hours = Number(hour) % 24;
  return `${hours % 12 || 12}:${minutes} ${hours < 12 ? 'AM' : 'PM'}`;
}

/** Formats a time for the user. A text that isn't a time, such as "noon", stays as it is. */
const displayTime = (time: string): string => (getValue('Use24HourTime') === 'No' && convertTime(time)) || time;

/**
 * Functions that calculate lengths, volumes and weights, and convert them between the user's and the company's units.
 */
export const measures = {
  calcFromDims,
  calcMeasure,
  calcVolume,
  totalVolume,
  userMeasure,
  convertTime,
  displayTime,
  // Public API. The app itself doesn't call these.
  isCrate,
  kgsToPounds,
  poundsToKgs,
};
