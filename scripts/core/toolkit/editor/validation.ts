/*
 * Checks one form field and returns its translated error messages, or an empty list if it is
 * valid. The field's value is read from the row by column, so the row must be complete before
 * `validateField` is called. A custom `func` decides alone; otherwise the rules in
 * `validationRules` are tested first, and then the number and barcode are compared with other
 * items, which needs the database.
 */
import { remcost } from '#records/items/remcost';
import { isSettingOn } from '#session/codes';
import { translate } from '#session/language/translation';
import type { DynamicModalField, RowValues } from './field';
import type { AllowedValues, ComparedValue, Validation, ValidationRules } from './rules';
import { textOf } from './values';

/**
 * The text "A, B" becomes the list "A" and "B". Entries of a real list are not trimmed.
 */
const toList = (values: AllowedValues): readonly string[] =>
  typeof values === 'string' ? values.split(',').map((value) => value.trim()) : values;

/** Returns NaN if the two can't be compared. */
function compare(value: string, limit: ComparedValue): number {
  // Each comparison with NaN is false, so `gt`, `gte` and `lt` reject an empty field even without
  // `req`.
  if (value === '') return Number.NaN;
  // A text that isn't a number also gives NaN here, and so fails the rule.
  if (typeof limit === 'number') return Number(value) - limit;
  return Number(value > limit) - Number(value < limit);
}

/**
 * With a limit of 5, "5.9" passes `lte` because it is cut to 5. An empty text gives NaN and fails.
 */
const toWholeNumber = (value: ComparedValue): number => Number.parseInt(String(value), 10);

/** In the messages, "%1" is the label of the field, and "%2" the expected value. */
export const validationRules: {
  /**
   * The mapped type demands an entry for every rule in `ValidationRules`. Rules that demand
   * something, such as `eq` or `co`, reject an empty value, while their negations and `gtp` accept
   * it.
   */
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

function findRuleErrors(
  { value: column = '', convert, validate = {} }: DynamicModalField,
  row: RowValues,
  label: string,
) {
  const text = textOf(row[column]);
  // A stored "0" therefore fails `req`, and it also fails `gtp` with a limit of 0, where an empty
  // text would pass.
  const isDurationOfZero = (convert === 'minutes' || convert === 'hours') && Number(text) === 0;
  return Object.entries(validate).flatMap(([rule, expected]) => {
    // `validate` also holds options such as `func` and `stopDuplicates`, which have no entry in
    // the table and must be skipped here.
    const isKnownRule = Object.hasOwn(validationRules, rule);
    if (!isKnownRule || expected === undefined) return [];
    const [message, isValid] = validationRules[rule as keyof ValidationRules];
    // A duration of zero counts as an empty field. Only the rule "gtp" (greater than) compares the number.
    const comparedText = isDurationOfZero && rule !== 'gtp' ? '' : text;
    // `Object.entries` loses the link between a rule and the type of its expected value, hence the
    // cast.
    if (isValid(comparedText, expected as never)) return [];
    const isList = rule === 'in' || rule === 'nin';
    const expectedText = isList ? toList(expected).join(', ') : expected;
    return translate(message, [label, expectedText]);
  });
}

/** If the app doesn't number the items itself, several items may have no number. */
function needsUniqueNumber({ rcno: itemNumber }: RowValues): boolean {
  // With this setting on, the item number isn't checked at all, whatever the other setting says.
  if (isSettingOn('UseBarcodeField')) return false;
  const hasNumber = !['', '0'].includes(textOf(itemNumber));
  return isSettingOn('UseAutoInventoryNumbers') || hasNumber;
}

async function findDuplicateErrors(
  { rcno: requiresUniqueNumber, stopDuplicates: requiresUniqueBarcode }: Validation,
  row: RowValues,
  label: string,
): Promise<string[]> {
  const shouldCheckNumber = requiresUniqueNumber && needsUniqueNumber(row);
  const shouldCheck = shouldCheckNumber || requiresUniqueBarcode;
  // The stored item is only read if there is something to check. If none is found, no duplicates
  // are reported.
  const [storedItem] = shouldCheck ? await remcost.getByTid(textOf(row.tableID)) : [];
  if (!storedItem) return [];
  // Finding duplicates also needs columns that the form may not have, such as the lot.
  const item = { ...storedItem, ...row };
  // Both check functions return a truthy value if the number or barcode is still free. The values
  // of the form take precedence over the stored ones in `item`.
  const isNumberUsed = shouldCheckNumber && !(await remcost.checkrcno(item));
  const isBarcodeUsed = requiresUniqueBarcode && !(await remcost.checkBarcode(item));
  // Passed checks leave false or undefined, which the filter removes. If both values are taken,
  // there are two messages.
  const usedValues = [isNumberUsed && item.rcno, isBarcodeUsed && item.rcbarcode].filter(Boolean);
  return usedValues.map((value) => translate('%1 %2 is already being used.', [label, value]));
}

/** `row` has the values of all fields, as they would be stored. */
export async function validateField(field: DynamicModalField, row: RowValues): Promise<string[]> {
  const { validate } = field;
  const label = translate(field.text ?? '');
  if (validate?.func) {
    const answer = await validate.func(row);
    const { result: isValid, msg: message } = typeof answer === 'object' ? answer : { result: answer, msg: '' };
    // Only an explicit false is an error, so a `func` that returns undefined accepts the value.
    if (isValid !== false) return [];
    return [message ? translate(message) : translate('%1 is not valid', label)];
  }
  if (!validate || validate.forceSkip) return [];
  // The order matters: `validateForm` shows only the first error at the field, so a broken rule
  // comes before a duplicate. Its dialog lists them all.
  return [...findRuleErrors(field, row, label), ...(await findDuplicateErrors(validate, row, label))];
}
