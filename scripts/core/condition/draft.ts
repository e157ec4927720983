import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';

/** What stands in the open window. Each opening has its own. */
export interface ConditionDraft {
  text: string;
  /** Codes, in the order in which they were chosen. */
  methods: readonly string[];
  packer: string;
}

export const splitCodes = (list: string): string[] =>
  list
    .split(',')
    .map((code) => code.trim())
    .filter(Boolean);

export const addPhrase = (text: string, phrase: string): string =>
  !text || phrase === ',' ? text + phrase : `${text} ${phrase}`;

export const toggleCode = (methods: readonly string[], code: string): string[] =>
  methods.includes(code) ? methods.filter((other) => other !== code) : [...methods, code];

/** The title of a window about an item, in the user's language: "Condition (12. Sofa)". */
export function titleWithItem(
  title: string,
  { rcno, rcdesc = '' }: Partial<Pick<Remcost, 'rcno' | 'rcdesc'>> = {},
): string {
  const label = (rcno && rcno !== '0' ? `${rcno}. ` : '') + translate(rcdesc);
  return translate(title) + (label && ` (${label})`);
}
