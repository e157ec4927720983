import { plainStrings } from '#values/text/strings';
import { translate } from '../language/translation';

/** Empty parts are left out. */
export const joinLines = (...parts: (string | undefined)[]): string => plainStrings.arrayToString('\n', parts);

/** "Stairs,Narrow road" becomes a text with one translated line for each. */
export const formatAccessObstacles = (list: string): string =>
  plainStrings.listToString('\n', list).replace(/.+/g, (line) => translate(line));
