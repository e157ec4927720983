import { Decimal } from 'decimal.js';
import { toPlainNote } from '#core/view/controls/richText';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { isSettingOn } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { getText } from '#session/language/translation';
import { normalizeTime } from '#values/time/clock';
import { parseHours } from '#values/time/hours';
import { removeControlCharacters, varcheck } from '#values/varcheck';
import { type DynamicModalField, isDuration, isNumeric, isTimeOfDay, type RowValues } from './field';

/** Returns a value of a row as a text. A missing value results in an empty text. */
export const textOf = (value: unknown): string => String(value ?? '');

const numberOf = (text: string): number => varcheck.getValidParseFloatValue(text);

/** The column with the number of an inventory item. */
export const ITEM_NUMBER = 'rcno';

/**
 * Whether the field contains an item number that is a barcode. The office can turn this on in its settings. Such a
 * number can have letters, so it must not be converted like other numbers.
 */
export const isBarcodeItemNumber = ({ value: column }: DynamicModalField): boolean =>
  column === ITEM_NUMBER && isSettingOn('UseBarcodeField');

/**
 * Converts a text to the format that a form uses internally for its fields. A number gets a decimal point, and as many
 * decimals as the field's `step`: with the step "0.01", "12,5" becomes "12.50". Other texts stay as they are.
 */
export function normalizeText(field: DynamicModalField, text: string): string {
  if (isTimeOfDay(field)) return normalizeTime(text);
  if (!isNumeric(field) || isBarcodeItemNumber(field)) return text;
  const { step = '1' } = field;
  const hasFixedDecimals = step !== '' && step !== '1';
  const emptyText = hasFixedDecimals ? '0' : '';
  const number = text.trim().replace(',', '.') || emptyText;
  if (isDuration(field)) return parseHours(number) ?? number;
  if (!hasFixedDecimals || !varcheck.isNum(number)) return number;
  const decimals = step.split('.')[1]?.length ?? 0;
  return new Decimal(number).toFixed(decimals);
}

/**
 * Returns the date that a field shows when its form opens. Each date is stored in two columns, such as `rcdate` and
 * `rcdateiso`, which contains the ISO date. For a new row, returns today as a suggestion.
 */
function initialDateOf(column: string, item: RowValues): string {
  const storedDate = textOf(item[column]);
  const isoDate = item[`${column}iso`];
  if (isoDate) return dates.toIso(textOf(isoDate));
  if (storedDate) return dates.toIso(storedDate) || dates.defToIso(storedDate);
  const isNewRow = isoDate === undefined && !item.tableID;
  return isNewRow ? dates.toIso() : '';
}

/** Returns the number that a field shows at first. An item number stays empty if users number the items themselves. */
function initialNumberOf(column: string, storedValue: string): string {
  if (varcheck.isNum(storedValue) || storedValue === PRICE_PENDING) return storedValue;
  const isItemNumberOfUser = column === ITEM_NUMBER && !isSettingOn('UseAutoInventoryNumbers');
  return isItemNumberOfUser ? '' : '0';
}

/**
 * Converts the stored value of a form's field to the text that the user sees: for example, a volume to the unit that
 * the user has chosen, or a formatted note to plain text.
 */
function convertForUser(field: DynamicModalField, item: RowValues): string {
  const { value: column = '', convert, type } = field;
  const storedValue = textOf(item[column]);
  const forDisplay = true;
  if (convert === 'volume') return measures.calcVolume(storedValue, forDisplay);
  // `calcMeasure` converts a length. `forceConvert` is the unit of the stored length, if it isn't the company's.
  if (convert === 'measure') return measures.calcMeasure(storedValue, forDisplay, field.forceConvert);
  if (convert === 'minutes') return dates.decToMinutes(numberOf(storedValue));
  // An hour and a half is stored as 1.5, and shown as "1.30". Whole minutes avoid errors of rounding.
  if (convert === 'hours' && varcheck.isNum(storedValue))
    return dates.minutesToHours(Math.round(Number(storedValue) * 60));
  if (field.isFormattedNote) return toPlainNote(storedValue);
  if (field.getText) return getText(storedValue);
  if (type === 'date') return initialDateOf(column, item);
  const isBarcode = storedValue && isBarcodeItemNumber(field);
  return type === 'number' && !isBarcode ? initialNumberOf(column, storedValue) : storedValue;
}

/** Returns the text that a field shows when its form opens. */
export const initialTextOf = (field: DynamicModalField, item: RowValues): string =>
  normalizeText(field, convertForUser(field, item));

/** Converts the text in a form's field to the value that is stored. For example, a volume gets the company's unit. */
function convertForStorage(field: DynamicModalField, text: string): string {
  const { value: column, convert, type } = field;
  const isMeasure = convert === 'volume' || convert === 'measure';
  // With `stopOutConvert`, the page converts the value itself before the row is stored.
  if (field.stopOutConvert && isMeasure) return text || '0';
  if (convert === 'volume') return measures.calcVolume(text);
  const forDisplay = false;
  // `calcMeasure` converts a length. `forceConvert` is the unit of the stored length, if it isn't the company's.
  if (convert === 'measure') return measures.calcMeasure(text, forDisplay, undefined, field.forceConvert);
  if (convert === 'minutes') return String(dates.minutesToDec(numberOf(text)));
  // The user enters an hour and a half as "1.30". These are 90 minutes, which are stored as 1.5 hours.
  if (convert === 'hours' && varcheck.isNum(text)) return String(Number(dates.hoursToMinutes(text)) / 60);
  if (type !== 'number' || isBarcodeItemNumber(field)) return removeControlCharacters(text);
  const hasItemNumber = column === ITEM_NUMBER && text !== '';
  const isValid = varcheck.isNum(text) || text === PRICE_PENDING || hasItemNumber;
  return isValid ? text : '0';
}

/**
 * Returns the columns and values that are stored for the text in a form's field. Most fields have one column. A date
 * has two, which always have to be set together. For the volume of an item, the entered text is also stored
 * (`xorigvolume`).
 */
export function toStoredValues(field: DynamicModalField, column: string, text: string): RowValues {
  if (field.type === 'date') return { [column]: text && dates.toDefault(text), [`${column}iso`]: text };
  const isItemVolume = column === 'rccube' && field.convert === 'volume' && !field.stopOutConvert;
  return { [column]: convertForStorage(field, text), ...(isItemVolume && { xorigvolume: text || '0' }) };
}

/**
 * Returns the columns and values that are stored for a form's field that the user hasn't changed. Existing values stay
 * exactly as they were, because converting them to the user's units and back could change them a little. Only missing
 * values come from the text in the field, such as today's date for a new row.
 */
export function keepStoredValues(field: DynamicModalField, column: string, text: string, item: RowValues): RowValues {
  const valuesFromText = toStoredValues(field, column, text);
  const isExistingRow = !!item.tableID;
  // The date of a new row always comes from the field, so that both of its columns have their usual format.
  const hasStoredValue = isExistingRow
    ? item[column] !== undefined
    : varcheck.isValid(item[column]) && field.type !== 'date';
  if (!hasStoredValue) return valuesFromText;
  const storedColumns = Object.keys(valuesFromText).filter((name) => item[name] !== undefined);
  const storedValues = Object.fromEntries(storedColumns.map((name) => [name, item[name]]));
  return { ...valuesFromText, ...storedValues };
}
