import { removeControlCharacters } from '../varcheck';

/** Joins the entries of a list. They are trimmed, and empty ones are left out. */
const arrayToString = (separator: string, list?: readonly unknown[] | null): string =>
  (list ?? []).flatMap((entry) => (entry && String(entry).trim()) || []).join(separator);

/** Joins texts as in "Kim Brown - Driver". Empty ones are left out. */
export const joinWithDashes = (...parts: unknown[]): string => arrayToString(' - ', parts);

/**
 * Replaces each occurrence of a text. Unlike the function of JavaScript, this doesn't give characters such as "$&" in
 * the replacement a special meaning.
 */
export const replaceAll = (text: string, search: string, replacement?: string | null): string =>
  search && typeof replacement === 'string' ? text.split(search).join(replacement) : text;

/** Functions for texts and lists that don't need settings or translations, so that workers can use them too. */
export const plainStrings = {
  arrayToString, // joins the entries of a list, without empty ones
  filterString: removeControlCharacters,
  /** Changes the separator of a list that is stored as one text, and leaves out empty entries. */
  listToString: (separator: string, text?: string | null, oldSeparator = ','): string =>
    arrayToString(separator, text?.split(oldSeparator)),
  /** Joins the lines of a text with commas. */
  makeSingleLine: (text?: unknown): string =>
    typeof text === 'string' ? arrayToString(', ', text.split(/\n|<br \/>/)) : '',
};
