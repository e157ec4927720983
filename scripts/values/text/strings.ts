import { filterString } from '../varcheck';

/** Trimmed, and without the empty ones. */
const arrayToString = (separator: string, list?: readonly unknown[] | null): string =>
  (list ?? []).flatMap((entry) => (entry && String(entry).trim()) || []).join(separator);

/** Side by side with a dash between them, without the empty ones. */
export const joinWithDashes = (...parts: unknown[]): string => arrayToString(' - ', parts);

/** Every occurrence, with the replacement as it stands: the built-in operation reads "$&" and the like in it. */
export const replaceAll = (text: string, search: string, replacement?: string | null): string =>
  search && typeof replacement === 'string' ? text.split(search).join(replacement) : text;

/** The text and list operations that need neither settings nor translations, for every thread. */
export const plainStrings = {
  arrayToString,
  filterString,
  listToString: (separator: string, text?: string | null, oldSeparator = ','): string =>
    arrayToString(separator, text?.split(oldSeparator)),
  makeSingleLine: (text?: unknown): string =>
    typeof text === 'string' ? arrayToString(', ', text.split(/\n|<br \/>/)) : '',
};
