import { removeControlCharacters } from '../varcheck';

/** The entries are trimmed, and empty ones are left out. */
const arrayToString = (separator: string, list?: readonly unknown[] | null): string =>
  (list ?? []).flatMap((entry) => (entry && String(entry).trim()) || []).join(separator);

/** Empty parts are left out. */
export const joinWithDashes = (...parts: unknown[]): string => arrayToString(' - ', parts);

/** Unlike in JavaScript's own function, characters such as "$&" in the replacement have no special meaning. */
export const replaceAll = (text: string, search: string, replacement?: string | null): string =>
  search && typeof replacement === 'string' ? text.split(search).join(replacement) : text;

/** These functions need no settings or translations, so that workers can use them, too. */
export const plainStrings = {
  arrayToString,
  filterString: removeControlCharacters,
  /** Changes the separator of a list that is stored as one text. */
  listToString: (separator: string, text?: string | null, oldSeparator = ','): string =>
    arrayToString(separator, text?.split(oldSeparator)),
  makeSingleLine: (text?: unknown): string =>
    typeof text === 'string' ? arrayToString(', ', text.split(/\n|<br \/>/)) : '',
};
