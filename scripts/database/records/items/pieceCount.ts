import { translate } from '#session/language/translation';
import { whole } from './adding/itemFigures';
import type { Given } from './adding/itemRequest';

/**
 * How many pieces a line stands for, estimated or actual: one at least, and no part of one. Its volume and weight are those
 * of one piece, its totals and its packing those of all.
 */
export const pieceCount = ({ rcest }: { rcest?: Given }): number => Math.max(1, whole(rcest));

/** A line as it is read out: "4 × Plant in a pot". */
export const countedName = (line: { rcdesc: string; rcest?: Given }): string =>
  `${pieceCount(line) > 1 ? `${pieceCount(line)} × ` : ''}${translate(line.rcdesc)}`;
