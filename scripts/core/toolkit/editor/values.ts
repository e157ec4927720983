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

/*
 * How a value looks in the row and in the form (`FormEntry.text`), and how else the user may type it:
 *
 * | Field                      | In the row                        | In the form         | Also typed as       |
 * | -------------------------- | --------------------------------- | ------------------- | ------------------- |
 * | number                     | "12.5"                            | "12.5"              | "12,5"              |
 * | `convert`: volume, measure | in the company's unit             | in the user's unit  |                     |
 * | `convert`: hours           | "1.5"                             | "1.30"              | "1:30" or "1,30"    |
 * | `convert`: minutes         | "1.5"                             | "90"                |                     |
 * | time of day                | "16:30"                           | "16:30"             | "1630" or "4.30 pm" |
 * | date                       | "05/03/24"                        | "2024-03-05"        |                     |
 * | `isFormattedNote`          | with the office's formatting      | plain text          |                     |
 * | `getText`                  | standard words, such as "Storage" | the company's words |                     |
 *
 * A date has a second column, such as `rcdateiso` with "2024-03-05" for `rcdate`. If the user changes a text with
 * `getText`, the text is stored with the company's words.
 */

export const textOf = (value: unknown): string => String(value ?? '');

const numberOf = (text: string): number => varcheck.getValidParseFloatValue(text);

export const ITEM_NUMBER = 'rcno';

/** The office can use barcodes as item numbers. They may have letters, so they must not be converted like numbers. */
export const isBarcodeItemNumber = ({ value: column }: DynamicModalField): boolean =>
  column === ITEM_NUMBER && isSettingOn('UseBarcodeField');

/** With the step "0.01", "12,5" becomes "12.50", and an empty text becomes "0.00". */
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

/** A new row gets today's date, unless its column with the ISO date is an empty text. */
function initialDateOf(column: string, item: RowValues): string {
  const storedDate = textOf(item[column]);
  const isoDate = item[`${column}iso`];
  if (isoDate) return dates.toIso(textOf(isoDate));
  if (storedDate) return dates.toIso(storedDate) || dates.defToIso(storedDate);
  const isNewRow = isoDate === undefined && !item.tableID;
  return isNewRow ? dates.toIso() : '';
}

function initialNumberOf(column: string, storedValue: string): string {
  if (varcheck.isNum(storedValue) || storedValue === PRICE_PENDING) return storedValue;
  const isItemNumberOfUser = column === ITEM_NUMBER && !isSettingOn('UseAutoInventoryNumbers');
  return isItemNumberOfUser ? '' : '0';
}

function convertForUser(field: DynamicModalField, item: RowValues): string {
  const { value: column = '', convert, type } = field;
  const storedValue = textOf(item[column]);
  const forDisplay = true;
  if (convert === 'volume') return measures.calcVolume(storedValue, forDisplay);
  if (convert === 'measure') return measures.calcMeasure(storedValue, forDisplay, field.forceConvert);
  if (convert === 'minutes') return dates.decToMinutes(numberOf(storedValue));
  // Whole minutes avoid rounding errors.
  if (convert === 'hours' && varcheck.isNum(storedValue))
    return dates.minutesToHours(Math.round(Number(storedValue) * 60));
  if (field.isFormattedNote) return toPlainNote(storedValue);
  if (field.getText) return getText(storedValue);
  if (type === 'date') return initialDateOf(column, item);
  const isBarcode = storedValue && isBarcodeItemNumber(field);
  return type === 'number' && !isBarcode ? initialNumberOf(column, storedValue) : storedValue;
}

export const initialTextOf = (field: DynamicModalField, item: RowValues): string =>
  normalizeText(field, convertForUser(field, item));

function convertForStorage(field: DynamicModalField, text: string): string {
  const { value: column, convert, type } = field;
  const isMeasure = convert === 'volume' || convert === 'measure';
  if (field.stopOutConvert && isMeasure) return text || '0';
  if (convert === 'volume') return measures.calcVolume(text);
  const forDisplay = false;
  if (convert === 'measure') return measures.calcMeasure(text, forDisplay, undefined, field.forceConvert);
  if (convert === 'minutes') return String(dates.minutesToDec(numberOf(text)));
  if (convert === 'hours' && varcheck.isNum(text)) return String(Number(dates.hoursToMinutes(text)) / 60);
  if (type !== 'number' || isBarcodeItemNumber(field)) return removeControlCharacters(text);
  const hasItemNumber = column === ITEM_NUMBER && text !== '';
  const isValid = varcheck.isNum(text) || text === PRICE_PENDING || hasItemNumber;
  return isValid ? text : '0';
}

/** For the volume of an item, `xorigvolume` is the entered text. There is no such column, so it is never stored. */
export function toStoredValues(field: DynamicModalField, column: string, text: string): RowValues {
  if (field.type === 'date') return { [column]: text && dates.toDefault(text), [`${column}iso`]: text };
  const isItemVolume = column === 'rccube' && field.convert === 'volume' && !field.stopOutConvert;
  return { [column]: convertForStorage(field, text), ...(isItemVolume && { xorigvolume: text || '0' }) };
}

/**
 * Converting a value to the user's units and back could change it a little. So only missing values come from the text,
 * such as today's date for a new row.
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
