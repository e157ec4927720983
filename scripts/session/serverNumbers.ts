import { events } from './events';

/**
 * Jobs and diary entries that were created on this device have a temporary number, such as "900001" or "-123456789012",
 * until the office gives them another one. This has the numbers of the office by the temporary ones.
 */
export const serverNumbers = new Map<string, string>();

// The jobs of the next user may have the same temporary numbers.
events.on('sessionReset', () => serverNumbers.clear());

/** Replaces temporary numbers in a text with those of the office. Only whole words are replaced. */
export const updateNumbersInText = (text: string): string =>
  text.replace(/-?\w+/g, (word) => serverNumbers.get(word) ?? word);
