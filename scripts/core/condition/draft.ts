import type { JobLine } from '#database/rows';
import { translate } from '#session/language/translation';

export interface ConditionDraft {
  text: string;
  /** Codes, in the order in which the user has chosen them. */
  packMethods: readonly string[];
  packer: string;
}

/** Returns the codes in a text such as "CP, PBO". */
export const splitCodes = (list: string): string[] =>
  list
    .split(',')
    .map((code) => code.trim())
    .filter(Boolean);

export const addPhrase = (text: string, phrase: string): string =>
  !text || phrase === ',' ? text + phrase : `${text} ${phrase}`;

export const toggleCode = (codes: readonly string[], code: string): string[] =>
  codes.includes(code) ? codes.filter((other) => other !== code) : [...codes, code];

/** Returns a title such as "Condition (12. Sofa)". */
export function titleWithItem(
  title: string,
  { rcno: itemNumber, rcdesc: description = '' }: Partial<Pick<JobLine, 'rcno' | 'rcdesc'>> = {},
): string {
  const label = (itemNumber && itemNumber !== '0' ? `${itemNumber}. ` : '') + translate(description);
  return translate(title) + (label && ` (${label})`);
}
