/** Matches a phone number with at least 6 characters, such as "+44 (0)20 7946 0018". */
const PHONE_NUMBER = /\+?\(?\d[\d ()./-]{3,}\d/;

/** A phone field can contain several entries. If it was dialled as a whole, it would call somebody else. */
export const splitPhoneNumbers = (text: string): { text: string; number?: string }[] =>
  text
    .split(/[\n,;]| \/ /)
    .map((entry) => entry.trim())
    .filter(Boolean)
    .map((entry) => ({ text: entry, number: PHONE_NUMBER.exec(entry)?.[0] }));
