import { plainStrings } from '#values/text/strings';
import { translate } from '../language/translation';

/** Returns a text with one line for each part. Empty parts are left out. */
export const joinLines = (...parts: (string | undefined)[]): string => plainStrings.arrayToString('\n', parts);

/**
 * Formats the stored list of obstacles at an address, such as "Stairs,Narrow road", with one line for each. They are
 * translated.
 */
export const formatAccessObstacles = (list: string): string =>
  plainStrings.listToString('\n', list).replace(/.+/g, (line) => translate(line));
