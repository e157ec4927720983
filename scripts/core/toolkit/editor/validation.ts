import { remcost } from '#records/items/remcost';
import { isSettingOn } from '#session/codes';
import { translate } from '#session/language/translation';
import type { DynamicModalField, RowValues } from './field';
import type { AllowedValues, ComparedValue, Validation, ValidationRules } from './rules';
import { textOf } from './values';

const items = (choice: AllowedValues): readonly string[] =>
  typeof choice === 'string' ? choice.split(',').map((item) => item.trim()) : choice;

/** Above 0 when the value is the greater one; no number at all where they can't be compared. */
function compared(value: string, bound: ComparedValue): number {
  if (value === '') return Number.NaN;
  if (typeof bound === 'number') return Number(value) - bound;
  return Number(value > bound) - Number(value < bound);
}

const whole = (value: ComparedValue): number => Number.parseInt(String(value), 10);

export const validationRules: {
  [K in keyof ValidationRules]: [message: string, holds: (value: string, bound: ValidationRules[K]) => boolean];
} = {
  req: ['%1 is required', (value, isRequired) => !isRequired || value !== ''],
  eq: ['%1 must equal "%2"', (value, bound) => value !== '' && value === String(bound)],
  neq: ['%1 must not equal "%2"', (value, bound) => value === '' || value !== String(bound)],
  sw: ['%1 must start with "%2"', (value, bound) => value !== '' && value.startsWith(bound)],
  nsw: ['%1 must not start with "%2"', (value, bound) => value === '' || !value.startsWith(bound)],
  ew: ['%1 must end with "%2"', (value, bound) => value !== '' && value.endsWith(bound)],
  new: ['%1 must not end with "%2"', (value, bound) => value === '' || !value.endsWith(bound)],
  co: ['%1 must contain "%2"', (value, bound) => value !== '' && value.includes(bound)],
  nco: ['%1 must not contain "%2"', (value, bound) => value === '' || !value.includes(bound)],
  gt: ['%1 must be greater than "%2"', (value, bound) => compared(value, bound) > 0],
  gtp: ['%1 must be greater than "%2"', (value, bound) => value === '' || compared(value, bound) > 0],
  gte: ['%1 must be greater than or equal to "%2"', (value, bound) => compared(value, bound) >= 0],
  lt: ['%1 must be less than "%2"', (value, bound) => compared(value, bound) < 0],
  lte: ['%1 must be less than or equal to "%2"', (value, bound) => whole(value) <= whole(bound)],
  in: ['%1 must be one of "%2"', (value, choice) => value !== '' && items(choice).includes(value)],
  nin: ['%1 must not be one of "%2"', (value, choice) => value === '' || !items(choice).includes(value)],
};

function broken({ value: column = '', convert, validate = {} }: DynamicModalField, row: RowValues, label: string) {
  const text = textOf(row[column]);
  const isNoTime = (convert === 'minutes' || convert === 'hours') && Number(text) === 0;
  return Object.entries(validate).flatMap(([name, bound]) => {
    if (!Object.hasOwn(validationRules, name) || bound === undefined) return [];
    const [message, holds] = validationRules[name as keyof ValidationRules];
    if (holds(isNoTime && name !== 'gtp' ? '' : text, bound as never)) return [];
    return translate(message, [label, name === 'in' || name === 'nin' ? items(bound).join(', ') : bound]);
  });
}

function needsOwnNumber({ rcno }: RowValues): boolean {
  if (isSettingOn('UseBarcodeField')) return false;
  return isSettingOn('UseAutoInventoryNumbers') || !['', '0'].includes(textOf(rcno));
}

/** Judged together with the stored line: its lot and its destination count even where the form doesn't show them. */
async function doubles({ rcno, stopDuplicates }: Validation, row: RowValues, label: string): Promise<string[]> {
  const checksNumber = rcno && needsOwnNumber(row);
  const [stored] = checksNumber || stopDuplicates ? await remcost.getByTid(textOf(row.tableID)) : [];
  if (!stored) return [];
  const line = { ...stored, ...row };
  const taken = [
    checksNumber && !(await remcost.checkrcno(line)) && line.rcno,
    stopDuplicates && !(await remcost.checkBarcode(line)) && line.rcbarcode,
  ];
  return taken.filter(Boolean).map((value) => translate('%1 %2 is already being used.', [label, value]));
}

/** What is wrong with a field, in the user's language. */
export async function validateField(field: DynamicModalField, row: RowValues): Promise<string[]> {
  const { validate } = field;
  const label = translate(field.text ?? '');
  if (validate?.func) {
    const answer = await validate.func(row);
    const { result, msg } = typeof answer === 'object' ? answer : { result: answer, msg: '' };
    return result === false ? [msg ? translate(msg) : translate('%1 is not valid', label)] : [];
  }
  if (!validate || validate.forceSkip) return [];
  return [...broken(field, row, label), ...(await doubles(validate, row, label))];
}
