import { Decimal } from 'decimal.js';
import { plainNote } from '#core/view/controls/richText';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { isYes } from '#session/codes';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { getText } from '#session/language/translation';
import { clockTime } from '#values/time/clock';
import { readHours } from '#values/time/hours';
import { filterString, varcheck } from '#values/varcheck';
import { type Cells, type DynamicModalField, isClock, isHours, isNumeric } from './field';

export const textOf = (value: unknown): string => String(value ?? '');

const numberOf = (text: string): number => varcheck.getValidParseFloatValue(text);

/** An item's number may be a label's text, where the company numbers by barcode. */
export const isLabel = ({ value }: DynamicModalField): boolean => value === 'rcno' && isYes('UseBarcodeField');

/** An entry in its proper form: a point for the comma, and as many decimals as the step has. What is no number stays. */
export function tidy(field: DynamicModalField, text: string): string {
  if (isClock(field)) return clockTime(text);
  if (!isNumeric(field) || isLabel(field)) return text;
  const number = text.trim().replace(',', '.') || (field.step && field.step !== '1' ? '0' : '');
  if (isHours(field)) return readHours(number) ?? number;
  if (!field.step || field.step === '1' || !varcheck.isNum(number)) return number;
  return new Decimal(number).toFixed(field.step.split('.')[1]?.length ?? 0);
}

/** A new record proposes today; a stored one without a date has none. */
function openingDate(column: string, item: Cells): string {
  const [stored, iso] = [textOf(item[column]), item[`${column}iso`]];
  if (iso) return dates.toIso(textOf(iso));
  if (stored) return dates.toIso(stored) || dates.defToIso(stored);
  return iso === undefined && !item.tableID ? dates.toIso() : '';
}

function openingNumber(column: string, stored: string): string {
  if (varcheck.isNum(stored) || stored === UNPRICED) return stored;
  return column === 'rcno' && !isYes('UseAutoInventoryNumbers') ? '' : '0';
}

function shown(field: DynamicModalField, item: Cells): string {
  const { value: column = '', convert, type } = field;
  const stored = textOf(item[column]);
  if (convert === 'volume') return measures.calcVolume(stored, true);
  if (convert === 'measure') return measures.calcMeasure(stored, true, field.forceConvert);
  if (convert === 'minutes') return dates.decToMinutes(numberOf(stored));
  if (convert === 'hours' && varcheck.isNum(stored)) return dates.minutesToHours(Math.round(Number(stored) * 60));
  if (field.formatted) return plainNote(stored);
  if (field.getText) return getText(stored);
  if (type === 'date') return openingDate(column, item);
  return type === 'number' && !(stored && isLabel(field)) ? openingNumber(column, stored) : stored;
}

/** What a field shows when the form opens on this record. */
export const openingText = (field: DynamicModalField, item: Cells): string => tidy(field, shown(field, item));

function stored(field: DynamicModalField, text: string): string {
  const { value: column, convert, type } = field;
  if (field.stopOutConvert && (convert === 'volume' || convert === 'measure')) return text || '0';
  if (convert === 'volume') return measures.calcVolume(text);
  if (convert === 'measure') return measures.calcMeasure(text, false, undefined, field.forceConvert);
  if (convert === 'minutes') return String(dates.minutesToDec(numberOf(text)));
  if (convert === 'hours' && varcheck.isNum(text)) return String(Number(dates.hoursToMinutes(text)) / 60);
  if (type !== 'number' || isLabel(field)) return filterString(text);
  return varcheck.isNum(text) || text === UNPRICED || (column === 'rcno' && text) ? text : '0';
}

/** The columns that an entry is stored as. A date has two, which must never part: not even when it is emptied. */
export function cellsOf(field: DynamicModalField, column: string, text: string): Cells {
  if (field.type === 'date') return { [column]: text && dates.toDefault(text), [`${column}iso`]: text };
  const keepsEntry = column === 'rccube' && field.convert === 'volume' && !field.stopOutConvert;
  return { [column]: stored(field, text), ...(keepsEntry && { xorigvolume: text || '0' }) };
}

/** The same columns for a field that was left alone: no way through another unit or form may change them. */
export function keptCells(field: DynamicModalField, column: string, text: string, item: Cells): Cells {
  const entered = cellsOf(field, column, text);
  const isKnown = item.tableID ? item[column] !== undefined : varcheck.isValid(item[column]) && field.type !== 'date';
  if (!isKnown) return entered;
  const known = Object.keys(entered).filter((name) => item[name] !== undefined);
  return { ...entered, ...Object.fromEntries(known.map((name) => [name, item[name]])) };
}
