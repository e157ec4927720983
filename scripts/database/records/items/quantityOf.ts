import { translate } from '#session/language/translation';
import type { RawValue } from './adding/itemRequest';
import { toInteger } from './adding/itemValues';

/**
 * Returns a line's quantity, which is a whole number and at least 1. A line's volume and weight are those of a single
 * item, while its totals and its packing are for the whole quantity.
 */
export const quantityOf = ({ rcest }: { rcest?: RawValue }): number => Math.max(1, toInteger(rcest));

/** Returns a line's translated name with its quantity, such as "4 × Plant in a pot". */
export const nameWithQuantity = (line: { rcdesc: string; rcest?: RawValue }): string =>
  `${quantityOf(line) > 1 ? `${quantityOf(line)} × ` : ''}${translate(line.rcdesc)}`;
