import { filterString, varcheck } from '../varcheck';

function refill(list: unknown[], entries: unknown[]): void {
  list.length = 0;
  for (const entry of entries) list.push(entry);
}

/** Also leaves the list itself in the trimmed, shortened form. */
function arrayToString(separator: string, list?: unknown[] | null): string {
  if (!Array.isArray(list)) return '';
  const texts = list.flatMap((entry) => (entry && String(entry).trim()) || []);
  refill(list, texts);
  return texts.join(separator);
}

/** Side by side with a dash between them, without the empty ones. */
export const dashed = (...parts: unknown[]): string => arrayToString(' - ', parts);

/** The text and list operations that need neither settings nor translations, for every thread. */
export const strings = {
  arrayToString,
  filterString,
  listToString: (separator: string, text?: string | null, oldSeparator = ','): string =>
    arrayToString(separator, text?.split(oldSeparator)),
  makeSingleLine: (text?: unknown): string =>
    typeof text === 'string' ? arrayToString(', ', text.split(/\n|<br \/>/)) : '',
  getUniqueItems<T extends object, K extends keyof T>(property?: K | '', list?: T[] | null): Set<T[K]> {
    return new Set(property && list ? list.map((record) => record[property]).filter(varcheck.isValid) : []);
  },
  /** Takes out of the list itself what has no such property or one that is in the set. */
  matchUniqueItems<T extends object, K extends keyof T>(property?: K | '', known?: Set<T[K]> | null, list?: T[]): T[] {
    if (!Array.isArray(list)) return [];
    if (!property || !known) return list;
    const isNew = (record: T) => varcheck.isValid(record[property]) && !known.has(record[property]);
    refill(list, list.filter(isNew));
    return list;
  },
};
