import { plainStrings } from '#values/text/strings';
import { translate } from '../language/translation';

/** Joins texts to one with a line for each, and leaves out the empty ones. */
export const joinLines = (...parts: (string | undefined)[]): string => plainStrings.arrayToString('\n', parts);

/**
 * Formats the stored list of what hinders access to an address, such as "Stairs,Narrow road": one line for each entry.
 */
export const accessLines = (list: string): string =>
  plainStrings.listToString('\n', list).replace(/.+/g, (line) => translate(line));
