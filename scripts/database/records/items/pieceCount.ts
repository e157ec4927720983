import { whole } from './adding/itemFigures';
import type { Given } from './adding/itemRequest';

/**
 * How many pieces a line stands for, estimated or actual: one at least, and no part of one. Its volume and weight are those
 * of one piece, its totals and its packing those of all.
 */
export const pieceCount = ({ rcest }: { rcest?: Given }): number => Math.max(1, whole(rcest));
