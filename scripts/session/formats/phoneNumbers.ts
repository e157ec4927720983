const PHONE_NUMBER = /\+?\(?\d[\d ()./-]{3,}\d/;

/**
 * Splits the text of a telephone field into its entries, each with the number to dial. The field is free text and may
 * hold several numbers. Joined to one, they would dial a stranger.
 */
export const phoneEntries = (text: string): { text: string; number?: string }[] =>
  text
    .split(/[\n,;]| \/ /)
    .map((entry) => entry.trim())
    .filter(Boolean)
    .map((entry) => ({ text: entry, number: PHONE_NUMBER.exec(entry)?.[0] }));
