import { translate } from '#session/language/translation';
import type { RawValue } from './adding/itemRequest';
import { toInteger } from './adding/itemValues';

/**
 * Returns the quantity of an item, which is a whole number and at least 1. The volume and weight of an item are those
 * of a single piece. Its total volume, its total weight and its packing are for the whole quantity.
 */
export const quantityOf = ({ rcest: quantity }: { rcest?: RawValue }): number => Math.max(1, toInteger(quantity));

/** Returns a line's translated name with its quantity, such as "4 × Plant in a pot". */
export const nameWithQuantity = (line: { rcdesc: string; rcest?: RawValue }): string =>
  `${quantityOf(line) > 1 ? `${quantityOf(line)} × ` : ''}${translate(line.rcdesc)}`;
