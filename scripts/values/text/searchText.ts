import { toLatinDigits } from '../numbers';

/** A text as somebody types it who looks for it: whatever its case, accents and digits, and with any keyboard's apostrophe. */
export const toSearchText = (text: string): string =>
  toLatinDigits(text)
    .normalize('NFD')
    .replace(/[\u0300-\u036f\u0591-\u05c7\u064b-\u065f]/g, '')
    .replace(/[\u2018\u2019\u02bc`\u00b4]/g, "'")
    .toLowerCase()
    .replaceAll('œ', 'oe')
    .replaceAll('ß', 'ss');
