import { condition } from '#core/condition/condition';
import type { Remcost } from '#database/rows';
import { oneMore } from '#records/items/packing/figures';
import { addCrate, editInventory } from '../editor/itemEditor';
import { editPacking } from '../packing/itemMaterials';
import { lines } from '../state/lines';
import { preserved } from '../state/screen';
import type { Change } from './changeLines';
import { addVolumeInc, askQuantity, askVolume, breakItem, copyActItem, incQty, incVolume } from './counters';
import { deleting, voiding } from './removing';
import { assignSpecial, setAssembleFlag, setMethod } from './rowCodes';

/** A window that is opened for a line settles when it has closed, and a write when it is stored. */
export interface ItemActions {
  /** One id opens the item editor, several the editor of many. Cancel removes a line that `isNew`. */
  edit(ids: readonly number[], options?: { isNew?: boolean }): Promise<'saved' | 'deleted' | undefined>;
  condition(id: number): Promise<void>;
  packing(id: number): Promise<void>;
  crating(id: number): Promise<void>;
  quantity(id: number): Promise<void>;
  volume(id: number): Promise<void>;
  /** One piece more or less, and one step of volume: for a minus and a plus. */
  incQty(id: number, direction: 1 | -1): Promise<void>;
  incVolume(id: number, direction: 1 | -1): Promise<void>;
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
  oneMore(stored: Remcost): Change;
}

export const itemActions: ItemActions = {
  edit: editInventory,
  async condition(id) {
    const before = await lines.read(id);
    const after = before && (await condition.editCondition(id, { save: lines.save }));
    // Whoever was picked last packs the next piece of this room too.
    if (after && after.rcpacker !== before.rcpacker) preserved.rcpacker = '';
  },
  packing: editPacking,
  crating: addCrate,
  quantity: askQuantity,
  volume: askVolume,
  incQty,
  incVolume,
  addVolumeInc,
  copy: copyActItem,
  split: breakItem,
  special: assignSpecial,
  destination: setMethod,
  assemble: setAssembleFlag,
  void: async (ids) => void (await (await voiding(ids))?.()),
  delete: async (ids) => void (await (await deleting(ids))?.()),
  oneMore,
};
