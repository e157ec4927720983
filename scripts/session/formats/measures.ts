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
 * unit, the result is in the company's unit of volume (`CF`). If a dimension is missing, returns the current volume of
 * the item. `_type` is always "Volume".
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
 * converts for the user, otherwise for the database. `givenSourceUnit` and `givenTargetUnit` override the units.
 */
function calcMeasure(
  length: Numeric,
  forDisplay?: boolean,
  givenSourceUnit?: string,
  givenTargetUnit?: string,
): string {
  const userUnit = lengthUnit();
  const companyUnit = companyLengthUnit();
  if (userUnit === companyUnit && !givenSourceUnit && !givenTargetUnit) return toNumberText(length);
  const [defaultSourceUnit, defaultTargetUnit] = forDisplay ? [companyUnit, userUnit] : [userUnit, companyUnit];
  const targetUnit = givenTargetUnit || defaultTargetUnit;
  const displayedDecimals = getValue('AllowDecimalsMeasurements') === 'No' ? 0 : 2;
  const decimals = forDisplay ? displayedDecimals : lengthDecimals(targetUnit);
  return convertLength(length, givenSourceUnit || defaultSourceUnit, targetUnit, decimals);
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

/** The columns with the weights of a kind of row, and what a list shows if the user hasn't chosen a unit of weight. */
interface MeasureSource {
  Lbs: MeasureColumn;
  Kgs: MeasureColumn;
  /** The `companyWeightUnit` is "L" for pounds, "K" for kilograms, or anything else if the company shows volumes. */
  getDefaultMeasure(row: MeasuredRow, companyWeightUnit: string): string | undefined;
}

/** Returns the total weight of a line in the company's unit, or its volume if the company shows no weights. */
function weightOrVolume(row: MeasuredRow, companyWeightUnit: string, volume?: string): string | undefined {
  if (companyWeightUnit === 'L') return row.rclbstotal;
  return companyWeightUnit === 'K' ? row.rckgstotal : calcVolume(volume, true);
}

/**
 * The columns with the weights of jobs (`removal`), inventory items (`remcost` for a single piece, `remcostTotal` for
 * the whole quantity) and catalogue entries (`code`), and what a list shows if the user hasn't chosen a unit of weight.
 * A job then shows its volume (`rmeters`). The others follow the company's unit: "L" for pounds, "K" for kilograms.
 */
const measureSources: Record<'removal' | 'remcost' | 'remcostTotal' | 'code', MeasureSource> = {
  removal: { Lbs: 'rlbs', Kgs: 'rkgs', getDefaultMeasure: (row) => row.rmeters },
  remcost: {
    Lbs: 'rclbs',
    Kgs: 'rckgs',
    getDefaultMeasure: (row, companyWeightUnit) => weightOrVolume(row, companyWeightUnit, row.rccube),
  },
  remcostTotal: {
    Lbs: 'rclbstotal',
    Kgs: 'rckgstotal',
    getDefaultMeasure: (row, companyWeightUnit) => weightOrVolume(row, companyWeightUnit, row.rccubetot),
  },
  code: {
    Lbs: 'clbs',
    Kgs: 'ckgs',
    getDefaultMeasure: (row, companyWeightUnit) => (companyWeightUnit === 'L' ? row.clbs : row.ckgs),
  },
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
  const companyWeightUnit = getSetting('DisplayWeights').record.cvalue;
  if (companyWeightUnit === 'L' || companyWeightUnit === 'K') return companyWeightUnit === 'L' ? 'Lbs' : 'Kgs';
  return volumeUnit();
}

/**
 * Returns the weight or the volume that a list shows for a job, an item or a catalogue entry. `kind` says which of
 * these the row is. If the user hasn't chosen a unit of weight, the settings of the company decide.
 */
function displayedMeasureOf(row: MeasuredRow | null | undefined, kind: keyof typeof measureSources): string {
  if (!row) return '';
  const preferredUnit = preferredWeightUnit();
  const { getDefaultMeasure, ...columns } = measureSources[kind];
  // If only one of the weights is stored, the other one is calculated.
  const [Kgs, Lbs] = completeWeights(row[columns.Kgs], row[columns.Lbs]);
  if (preferredUnit) return { Kgs, Lbs }[preferredUnit];
  return getDefaultMeasure(row, getSetting('DisplayWeights').record.cvalue) ?? '';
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
 * Two others format times.
 */
export const measures = {
  calcFromDims, // calculates the volume of an item from its dimensions
  calcMeasure, // converts a length for the user or for the database
  calcVolume, // converts a volume for the user or for the database
  totalVolume, // returns the volume of several equal items
  userMeasure, // returns the weight or the volume that a list shows for a row
  convertTime, // converts a time such as "13:05" to "1:05 PM"
  displayTime, // formats a time for the user
  // The app doesn't use these functions yet. Keep them and their names.
  isCrate,
  kgsToPounds,
  poundsToKgs,
};
