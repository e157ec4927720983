import { Decimal } from 'decimal.js';
import { toPlainNote } from '#core/view/controls/richText';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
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

/** An item's number may be a label's text, where the company numbers by barcode. */
export const isNumberedByBarcode = ({ value }: DynamicModalField): boolean =>
  value === 'rcno' && isSettingOn('UseBarcodeField');

/** An entry in its proper form: a point for the comma, and as many decimals as the step has. What is no number stays. */
export function normalizeText(field: DynamicModalField, text: string): string {
  if (isTimeOfDay(field)) return normalizeTime(text);
  if (!isNumeric(field) || isNumberedByBarcode(field)) return text;
  const number = text.trim().replace(',', '.') || (field.step && field.step !== '1' ? '0' : '');
  if (isDuration(field)) return parseHours(number) ?? number;
  if (!field.step || field.step === '1' || !varcheck.isNum(number)) return number;
  return new Decimal(number).toFixed(field.step.split('.')[1]?.length ?? 0);
}

/** A new record proposes today; a stored one without a date has none. */
function openingDate(column: string, item: RowValues): string {
  const [stored, iso] = [textOf(item[column]), item[`${column}iso`]];
  if (iso) return dates.toIso(textOf(iso));
  if (stored) return dates.toIso(stored) || dates.defToIso(stored);
  return iso === undefined && !item.tableID ? dates.toIso() : '';
}

function openingNumber(column: string, stored: string): string {
  if (varcheck.isNum(stored) || stored === PRICE_PENDING) return stored;
  return column === 'rcno' && !isSettingOn('UseAutoInventoryNumbers') ? '' : '0';
}

function shown(field: DynamicModalField, item: RowValues): string {
  const { value: column = '', convert, type } = field;
  const stored = textOf(item[column]);
  if (convert === 'volume') return measures.calcVolume(stored, true);
  if (convert === 'measure') return measures.calcMeasure(stored, true, field.forceConvert);
  if (convert === 'minutes') return dates.decToMinutes(numberOf(stored));
  if (convert === 'hours' && varcheck.isNum(stored)) return dates.minutesToHours(Math.round(Number(stored) * 60));
  if (field.formatted) return toPlainNote(stored);
  if (field.getText) return getText(stored);
  if (type === 'date') return openingDate(column, item);
  return type === 'number' && !(stored && isNumberedByBarcode(field)) ? openingNumber(column, stored) : stored;
}

/** What a field shows when the form opens on this record. */
export const initialTextOf = (field: DynamicModalField, item: RowValues): string =>
  normalizeText(field, shown(field, item));

function stored(field: DynamicModalField, text: string): string {
  const { value: column, convert, type } = field;
  if (field.stopOutConvert && (convert === 'volume' || convert === 'measure')) return text || '0';
  if (convert === 'volume') return measures.calcVolume(text);
  if (convert === 'measure') return measures.calcMeasure(text, false, undefined, field.forceConvert);
  if (convert === 'minutes') return String(dates.minutesToDec(numberOf(text)));
  if (convert === 'hours' && varcheck.isNum(text)) return String(Number(dates.hoursToMinutes(text)) / 60);
  if (type !== 'number' || isNumberedByBarcode(field)) return filterString(text);
  return varcheck.isNum(text) || text === PRICE_PENDING || (column === 'rcno' && text) ? text : '0';
}

/** The columns that an entry is stored as. A date has two, which must never part: not even when it is emptied. */
export function toStoredValues(field: DynamicModalField, column: string, text: string): RowValues {
  if (field.type === 'date') return { [column]: text && dates.toDefault(text), [`${column}iso`]: text };
  const keepsEntry = column === 'rccube' && field.convert === 'volume' && !field.stopOutConvert;
  return { [column]: stored(field, text), ...(keepsEntry && { xorigvolume: text || '0' }) };
}

/** The same columns for a field that was left alone: no way through another unit or form may change them. */
export function keepStoredValues(field: DynamicModalField, column: string, text: string, item: RowValues): RowValues {
  const entered = toStoredValues(field, column, text);
  const isKnown = item.tableID ? item[column] !== undefined : varcheck.isValid(item[column]) && field.type !== 'date';
  if (!isKnown) return entered;
  const known = Object.keys(entered).filter((name) => item[name] !== undefined);
  return { ...entered, ...Object.fromEntries(known.map((name) => [name, item[name]])) };
}
