import { translate } from '#session/language/translation';
import type { RawValue } from './adding/itemRequest';
import { toInteger } from './adding/itemValues';

/** Returns a whole number, and at least 1. */
export const quantityOf = ({ rcest: quantity }: { rcest?: RawValue }): number => Math.max(1, toInteger(quantity));

/** Returns a translated name, such as "4 × Plant in a pot". */
export const nameWithQuantity = (line: { rcdesc: string; rcest?: RawValue }): string =>
  `${quantityOf(line) > 1 ? `${quantityOf(line)} × ` : ''}${translate(line.rcdesc)}`;
