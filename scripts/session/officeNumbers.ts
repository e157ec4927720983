import { events } from './events';

/** Jobs and diary entries that were made on the device, by their first numbers, with those that the office gave them. */
export const officeNumbers = new Map<string, string>();

// The next user's jobs begin with the same numbers again.
events.on('sessionReset', () => officeNumbers.clear());

/** A name that may hold such numbers, as whole words. */
export const updateNumbersInText = (name: string): string =>
  name.replace(/-?\w+/g, (word) => officeNumbers.get(word) ?? word);
