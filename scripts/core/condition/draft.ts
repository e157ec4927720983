import type { JobLine } from '#database/rows';
import { translate } from '#session/language/translation';

/** The entries in the dialog for the condition of an item. They are created each time the dialog opens. */
export interface ConditionDraft {
  text: string;
  /** The codes of the pack methods, in the order in which the user has chosen them. */
  packMethods: readonly string[];
  packer: string;
}

/** Returns the codes in a text such as "CP, PBO". */
export const splitCodes = (list: string): string[] =>
  list
    .split(',')
    .map((code) => code.trim())
    .filter(Boolean);

/**
 * Adds a phrase, such as "scratched", to the description of an item's condition. Puts a space before it, except before
 * a comma.
 */
export const addPhrase = (text: string, phrase: string): string =>
  !text || phrase === ',' ? text + phrase : `${text} ${phrase}`;

export const toggleCode = (codes: readonly string[], code: string): string[] =>
  codes.includes(code) ? codes.filter((other) => other !== code) : [...codes, code];

/** Returns the title of a dialog about an item, in the user's language, such as "Condition (12. Sofa)". */
export function titleWithItem(
  title: string,
  { rcno: itemNumber, rcdesc: description = '' }: Partial<Pick<JobLine, 'rcno' | 'rcdesc'>> = {},
): string {
  const label = (itemNumber && itemNumber !== '0' ? `${itemNumber}. ` : '') + translate(description);
  return translate(title) + (label && ` (${label})`);
}
