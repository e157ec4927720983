import { events } from './events';

/**
 * The final numbers of jobs and diary entries by their temporary numbers. A job or entry from this device has a
 * temporary number, such as "900001" or "-123456789012", until the server gives it the final one.
 */
export const serverNumbers = new Map<string, string>();

// The jobs of the next user may have the same temporary numbers.
events.on('sessionReset', () => serverNumbers.clear());

/** Only replaces whole words. */
export const updateNumbersInText = (text: string): string =>
  text.replace(/-?\w+/g, (word) => serverNumbers.get(word) ?? word);
