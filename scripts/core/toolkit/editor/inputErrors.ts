import { type LimitedAmount, maximumOf } from '#core/view/dialogs/limits';
import { PRICE_PENDING } from '#records/items/adding/itemFigures';
import { parseUserNumber } from '#session/formats/figures';
import { translate } from '#session/language/translation';
import { minutesSinceMidnight } from '#values/time/clock';
import { parseHours } from '#values/time/hours';
import { varcheck } from '#values/varcheck';
import { type DynamicModalField, isDuration, isNumeric, isTimeOfDay } from './field';
import { isNumberedByBarcode } from './values';

const isFigure = (field: DynamicModalField): boolean =>
  isNumeric(field) && !isDuration(field) && field.value !== 'rcno' && !isNumberedByBarcode(field);

/** What a field counts, where there is a limit to what one entry can mean. */
function counts(field: DynamicModalField): LimitedAmount | undefined {
  if (!isFigure(field)) return undefined;
  if (field.convert === 'volume') return 'volume';
  if (/(kgs|lbs|weight)(total)?$/.test(field.value ?? '')) return 'weight';
  return /(?<!price)(est|act|extra|out|units|qty|pieces)$/.test(field.value ?? '') ? 'pieces' : undefined;
}

/** What the user has typed with his own marks, as entries have it: "1.200,50" is 1200.50. What can't be read stays. */
export const parseTypedText = (field: DynamicModalField, typed: string): string =>
  (isFigure(field) && parseUserNumber(typed)) || typed;

/** What is wrong with an entry, whatever its field demands: a time has to be a time, and a number a number. */
export function findInputError(field: DynamicModalField, text: string): string {
  const label = translate(field.text ?? '');
  if (!text || text === PRICE_PENDING) return '';
  if (isTimeOfDay(field)) return minutesSinceMidnight(text) === undefined ? translate('%1 is not valid', label) : '';
  if (isDuration(field))
    return parseHours(text) ? '' : translate('%1: please enter hours and minutes, such as 8.30', label);
  if (!isFigure(field)) return '';
  if (!varcheck.isNum(text)) return translate('%1 is not valid', label);
  if (Number(text) < 0 && !field.allowNegative)
    return translate('%1 must be greater than or equal to "%2"', [label, 0]);
  const counted = counts(field);
  const most = counted ? maximumOf(counted) : Number.POSITIVE_INFINITY;
  return Number(text) > most ? translate('%1 must be less than or equal to "%2"', [label, most]) : '';
}
