import { Decimal } from 'decimal.js';
import { toPlainNote } from '#core/view/controls/richText';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { getText } from '#session/language/translation';
import { normalizeTime } from '#values/time/clock';
import { parseHours } from '#values/time/hours';
import { filterString, varcheck } from '#values/varcheck';
import { type DynamicModalField, isDuration, isNumeric, isTimeOfDay, type RowValues } from './field';

export const textOf = (value: unknown): string => String(value ?? '');

const numberOf = (text: string): number => varcheck.getValidParseFloatValue(text);

/** Whether the field is the number of an item that is numbered by its barcode, so that it may contain letters. */
export const isNumberedByBarcode = ({ value }: DynamicModalField): boolean =>
  value === 'rcno' && isSettingOn('UseBarcodeField');

/**
 * Returns a text as the editor keeps it in a field: "12,5" becomes "12.50" if the field's step has two decimals. A text
 * that isn't a number stays as it is.
 */
export function normalizeText(field: DynamicModalField, text: string): string {
  if (isTimeOfDay(field)) return normalizeTime(text);
  if (!isNumeric(field) || isNumberedByBarcode(field)) return text;
  const hasFixedDecimals = field.step && field.step !== '1';
  const number = text.trim().replace(',', '.') || (hasFixedDecimals ? '0' : '');
  if (isDuration(field)) return parseHours(number) ?? number;
  if (!field.step || field.step === '1' || !varcheck.isNum(number)) return number;
  const decimals = field.step.split('.')[1]?.length ?? 0;
  return new Decimal(number).toFixed(decimals);
}

/**
 * Returns the date that a field shows at first. Each date is stored in two columns, such as `rcdate` and `rcdateiso`.
 * For a new row, today is suggested.
 */
function initialDateOf(column: string, item: RowValues): string {
  const storedDate = textOf(item[column]);
  const isoDate = item[`${column}iso`];
  if (isoDate) return dates.toIso(textOf(isoDate));
  if (storedDate) return dates.toIso(storedDate) || dates.defToIso(storedDate);
  const isNewRow = isoDate === undefined && !item.tableID;
  return isNewRow ? dates.toIso() : '';
}

/** Returns the number that a field shows at first. Item numbers stay empty if the user gives them. */
function initialNumberOf(column: string, storedValue: string): string {
  if (varcheck.isNum(storedValue) || storedValue === PRICE_PENDING) return storedValue;
  return column === 'rcno' && !isSettingOn('UseAutoInventoryNumbers') ? '' : '0';
}

/** Converts a stored value for the user: to their units, to their notation, or to a text without formatting. */
function convertForUser(field: DynamicModalField, item: RowValues): string {
  const { value: column = '', convert, type } = field;
  const storedValue = textOf(item[column]);
  if (convert === 'volume') return measures.calcVolume(storedValue, true);
  if (convert === 'measure') return measures.calcMeasure(storedValue, true, field.forceConvert);
  if (convert === 'minutes') return dates.decToMinutes(numberOf(storedValue));
  if (convert === 'hours' && varcheck.isNum(storedValue))
    return dates.minutesToHours(Math.round(Number(storedValue) * 60));
  if (field.formatted) return toPlainNote(storedValue);
  if (field.getText) return getText(storedValue);
  if (type === 'date') return initialDateOf(column, item);
  const isBarcode = storedValue && isNumberedByBarcode(field);
  return type === 'number' && !isBarcode ? initialNumberOf(column, storedValue) : storedValue;
}

/** Returns the text that a field shows when the form opens. */
export const initialTextOf = (field: DynamicModalField, item: RowValues): string =>
  normalizeText(field, convertForUser(field, item));

/** Converts the text of a field to the value that is stored, such as to the company's units. */
function convertForStorage(field: DynamicModalField, text: string): string {
  const { value: column, convert, type } = field;
  if (field.stopOutConvert && (convert === 'volume' || convert === 'measure')) return text || '0';
  if (convert === 'volume') return measures.calcVolume(text);
  if (convert === 'measure') return measures.calcMeasure(text, false, undefined, field.forceConvert);
  if (convert === 'minutes') return String(dates.minutesToDec(numberOf(text)));
  if (convert === 'hours' && varcheck.isNum(text)) return String(Number(dates.hoursToMinutes(text)) / 60);
  if (type !== 'number' || isNumberedByBarcode(field)) return filterString(text);
  return varcheck.isNum(text) || text === PRICE_PENDING || (column === 'rcno' && text) ? text : '0';
}

/**
 * Returns the columns and values that are stored for the text of a field. Most fields have one column. A date has two,
 * which always have to be set together. For the volume of an item, the text that the user has entered is stored as
 * well.
 */
export function toStoredValues(field: DynamicModalField, column: string, text: string): RowValues {
  if (field.type === 'date') return { [column]: text && dates.toDefault(text), [`${column}iso`]: text };
  const isItemVolume = column === 'rccube' && field.convert === 'volume' && !field.stopOutConvert;
  return { [column]: convertForStorage(field, text), ...(isItemVolume && { xorigvolume: text || '0' }) };
}

/**
 * Does the same as `toStoredValues` for a field that the user hasn't changed: the values stay exactly as they were.
 * Converting them to the user's units and back could change them a little.
 */
export function keepStoredValues(field: DynamicModalField, column: string, text: string, item: RowValues): RowValues {
  const convertedValues = toStoredValues(field, column, text);
  const hasStoredValue = item.tableID
    ? item[column] !== undefined
    : varcheck.isValid(item[column]) && field.type !== 'date';
  if (!hasStoredValue) return convertedValues;
  const storedColumns = Object.keys(convertedValues).filter((name) => item[name] !== undefined);
  return { ...convertedValues, ...Object.fromEntries(storedColumns.map((name) => [name, item[name]])) };
}
