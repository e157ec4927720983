import { translate } from '#session/language/translation';
import { toInteger } from './adding/itemFigures';
import type { RawValue } from './adding/itemRequest';

/**
 * How many pieces a line stands for, estimated or actual: one at least, and no part of one. Its volume and weight are those
 * of one piece, its totals and its packing those of all.
 */
export const quantityOf = ({ rcest }: { rcest?: RawValue }): number => Math.max(1, toInteger(rcest));

/** A line as it is read out: "4 × Plant in a pot". */
export const nameWithQuantity = (line: { rcdesc: string; rcest?: RawValue }): string =>
  `${quantityOf(line) > 1 ? `${quantityOf(line)} × ` : ''}${translate(line.rcdesc)}`;
