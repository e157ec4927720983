import type { Remcost } from '#database/rows';
import type { LineChange } from '../state/line';
import { lines } from '../state/lines';

/** A window that is opened for a line settles when it has closed, and a write when it is stored. */
export interface ItemActions {
  /** One id opens the item editor, several the editor of many. Cancel removes a line that `isNew`. */
  edit(ids: readonly number[], options?: { isNew?: boolean }): Promise<'saved' | 'deleted' | undefined>;
  condition(id: number): Promise<void>;
  packing(id: number): Promise<void>;
  crating(id: number): Promise<void>;
  quantity(id: number): Promise<void>;
  volume(id: number): Promise<void>;
  /** Adds the office's step to the volume of one piece: a tap on the catalogue's figure. */
  addVolumeInc(id: number): Promise<void>;
  copy(id: number): Promise<void>;
  split(id: number): Promise<void>;
  special(id: number): Promise<void>;
  destination(id: number): Promise<void>;
  assemble(id: number): Promise<void>;
  /** Voids, or restores one line that is voided; asks first. */
  void(ids: readonly number[]): Promise<void>;
  delete(ids: readonly number[]): Promise<void>;
  /** What to write for one more piece on an estimate line, with its packing. */
  oneMore(stored: Remcost): Partial<LineChange>;
}

const coming = async () => undefined;

export const itemActions: ItemActions = {
  edit: coming,
  condition: coming,
  packing: coming,
  crating: coming,
  quantity: coming,
  volume: coming,
  addVolumeInc: coming,
  copy: coming,
  split: coming,
  special: coming,
  destination: coming,
  assemble: coming,
  void: coming,
  delete: (ids) => lines.remove(ids),
  oneMore({ rcest, rccube, rclbs, rckgs }) {
    const quantity = (Number.parseInt(rcest, 10) || 0) + 1;
    const total = (each: string) => ((Number(each) || 0) * quantity).toFixed(rccube.includes('.') ? 2 : 0);
    return { rcest: String(quantity), rccubetot: total(rccube), rclbstotal: total(rclbs), rckgstotal: total(rckgs) };
  },
};
