import { type LimitType, maximumOf } from '#core/view/dialogs/limits';
import { PRICE_PENDING } from '#records/items/adding/itemValues';
import { parseUserNumber } from '#session/formats/numbers';
import { translate } from '#session/language/translation';
import { minutesSinceMidnight } from '#values/time/clock';
import { parseHours } from '#values/time/hours';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, isDuration, isNumeric, isTimeOfDay } from './field';
import { ITEM_NUMBER, isBarcodeItemNumber } from './values';

export const isPlainNumber = (field: DynamicModalField): boolean =>
  isNumeric(field) && !isDuration(field) && field.value !== ITEM_NUMBER && !isBarcodeItemNumber(field);

const WEIGHT_COLUMN = /(kgs|lbs|weight)(total)?$/;

/** Such as `rcest`, but not a price such as `costspriceest`. */
const PIECES_COLUMN = /(?<!price)(est|act|extra|out|units|qty|pieces)$/;

/** A number above its limit is usually a scanned barcode. */
function limitTypeOf(field: DynamicModalField): LimitType | undefined {
  if (!isPlainNumber(field)) return undefined;
  if (field.convert === 'volume') return 'volume';
  if (WEIGHT_COLUMN.test(field.value ?? '')) return 'weight';
  return PIECES_COLUMN.test(field.value ?? '') ? 'pieces' : undefined;
}

/** "1.200,50" becomes "1200.50". A text that isn't a number stays as it is, so that the user can correct it. */
export const parseTypedText = (field: DynamicModalField, typedText: string): string =>
  (isPlainNumber(field) && parseUserNumber(typedText)) || typedText;

/** Returns an empty text if there is no error. Rules such as "required" are only checked when the form is saved. */
export function findInputError(field: DynamicModalField, text: string): string {
  const label = translate(field.text ?? '');
  if (!text || text === PRICE_PENDING) return '';
  if (isTimeOfDay(field)) return minutesSinceMidnight(text) === undefined ? translate('%1 is not valid', label) : '';
  if (isDuration(field))
    return parseHours(text) ? '' : translate('%1: please enter hours and minutes, such as 8.30', label);
  if (!isPlainNumber(field)) return '';
  if (!varcheck.isNum(text)) return translate('%1 is not valid', label);
  if (Number(text) < 0 && !field.allowNegative)
    return translate('%1 must be greater than or equal to "%2"', [label, 0]);
  const limitType = limitTypeOf(field);
  const maximum = limitType ? maximumOf(limitType) : Number.POSITIVE_INFINITY;
  return Number(text) > maximum ? translate('%1 must be less than or equal to "%2"', [label, maximum]) : '';
}
