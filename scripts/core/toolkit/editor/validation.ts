import { remcost } from '#records/items/remcost';
import { isSettingOn } from '#session/codes';
import { translate } from '#session/language/translation';
import type { DynamicModalField, RowValues } from './field';
import type { AllowedValues, ComparedValue, Validation, ValidationRules } from './rules';
import { textOf } from './values';

const toList = (values: AllowedValues): readonly string[] =>
  typeof values === 'string' ? values.split(',').map((value) => value.trim()) : values;

/** Returns a number above 0 if the value is greater than the limit, and NaN if the two can't be compared. */
function compare(value: string, limit: ComparedValue): number {
  if (value === '') return Number.NaN;
  if (typeof limit === 'number') return Number(value) - limit;
  return Number(value > limit) - Number(value < limit);
}

const toWholeNumber = (value: ComparedValue): number => Number.parseInt(String(value), 10);

/** For each rule: the error message, and a function that returns whether a value follows the rule. */
export const validationRules: {
  [K in keyof ValidationRules]: [message: string, isValid: (value: string, expected: ValidationRules[K]) => boolean];
} = {
  req: ['%1 is required', (value, isRequired) => !isRequired || value !== ''],
  eq: ['%1 must equal "%2"', (value, expected) => value !== '' && value === String(expected)],
  neq: ['%1 must not equal "%2"', (value, other) => value === '' || value !== String(other)],
  sw: ['%1 must start with "%2"', (value, text) => value !== '' && value.startsWith(text)],
  nsw: ['%1 must not start with "%2"', (value, text) => value === '' || !value.startsWith(text)],
  ew: ['%1 must end with "%2"', (value, text) => value !== '' && value.endsWith(text)],
  new: ['%1 must not end with "%2"', (value, text) => value === '' || !value.endsWith(text)],
  co: ['%1 must contain "%2"', (value, text) => value !== '' && value.includes(text)],
  nco: ['%1 must not contain "%2"', (value, text) => value === '' || !value.includes(text)],
  gt: ['%1 must be greater than "%2"', (value, limit) => compare(value, limit) > 0],
  gtp: ['%1 must be greater than "%2"', (value, limit) => value === '' || compare(value, limit) > 0],
  gte: ['%1 must be greater than or equal to "%2"', (value, limit) => compare(value, limit) >= 0],
  lt: ['%1 must be less than "%2"', (value, limit) => compare(value, limit) < 0],
  lte: ['%1 must be less than or equal to "%2"', (value, limit) => toWholeNumber(value) <= toWholeNumber(limit)],
  in: ['%1 must be one of "%2"', (value, allowed) => value !== '' && toList(allowed).includes(value)],
  nin: ['%1 must not be one of "%2"', (value, forbidden) => value === '' || !toList(forbidden).includes(value)],
};

/** Returns an error message for each rule that the value of a field doesn't follow. */
function findRuleErrors(
  { value: column = '', convert, validate = {} }: DynamicModalField,
  row: RowValues,
  label: string,
) {
  const text = textOf(row[column]);
  // No time at all counts as an empty field, for every rule but `gtp`.
  const isZeroTime = (convert === 'minutes' || convert === 'hours') && Number(text) === 0;
  return Object.entries(validate).flatMap(([rule, expected]) => {
    if (!Object.hasOwn(validationRules, rule) || expected === undefined) return [];
    const [message, isValid] = validationRules[rule as keyof ValidationRules];
    const comparedText = isZeroTime && rule !== 'gtp' ? '' : text;
    if (isValid(comparedText, expected as never)) return [];
    const isList = rule === 'in' || rule === 'nin';
    return translate(message, [label, isList ? toList(expected).join(', ') : expected]);
  });
}

/** Whether the number of an item must be unique. Unless the app numbers all items, an item may also have no number. */
function needsUniqueNumber({ rcno: itemNumber }: RowValues): boolean {
  if (isSettingOn('UseBarcodeField')) return false;
  return isSettingOn('UseAutoInventoryNumbers') || !['', '0'].includes(textOf(itemNumber));
}

/**
 * Returns an error message if another line has the same item number or barcode. The form may not show all columns that
 * are needed for this, such as the lot, so the others come from the stored line.
 */
async function findDuplicateErrors(
  { rcno, stopDuplicates }: Validation,
  row: RowValues,
  label: string,
): Promise<string[]> {
  const checksNumber = rcno && needsUniqueNumber(row);
  const [storedLine] = checksNumber || stopDuplicates ? await remcost.getByTid(textOf(row.tableID)) : [];
  if (!storedLine) return [];
  const line = { ...storedLine, ...row };
  const duplicates = [
    checksNumber && !(await remcost.checkrcno(line)) && line.rcno,
    stopDuplicates && !(await remcost.checkBarcode(line)) && line.rcbarcode,
  ];
  return duplicates.filter(Boolean).map((value) => translate('%1 %2 is already being used.', [label, value]));
}

/** Returns the error messages for a field, in the user's language. The list is empty if the value is valid. */
export async function validateField(field: DynamicModalField, row: RowValues): Promise<string[]> {
  const { validate } = field;
  const label = translate(field.text ?? '');
  if (validate?.func) {
    const answer = await validate.func(row);
    const { result, msg } = typeof answer === 'object' ? answer : { result: answer, msg: '' };
    return result === false ? [msg ? translate(msg) : translate('%1 is not valid', label)] : [];
  }
  if (!validate || validate.forceSkip) return [];
  return [...findRuleErrors(field, row, label), ...(await findDuplicateErrors(validate, row, label))];
}
