import { toLatinDigits } from '../numbers';

/**
 * Normalizes a text for a search, so that capitals, accents, Arabic digits and the form of apostrophes don't matter.
 * For example, "grosse strasse" also finds "Große Straße".
 */
export const toSearchText = (text: string): string =>
  toLatinDigits(text)
    .normalize('NFD')
    // Remove accents, and the vowel marks of Hebrew and Arabic.
    .replace(/[\u0300-\u036f\u0591-\u05c7\u064b-\u065f]/g, '')
    .replace(/[\u2018\u2019\u02bc`\u00b4]/g, "'")
    .toLowerCase()
    .replaceAll('œ', 'oe')
    .replaceAll('ß', 'ss');
