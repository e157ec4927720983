import { condition } from '#core/condition/condition';
import { editInventory, openCrating } from '../editor/itemEditor';
import { editPacking } from '../packing/itemMaterials';
import { lines } from '../state/lines';
import { assignSpecial, setAssembleFlag, setMethod } from './codeActions';
import { confirmDeletion, confirmVoidOrRestore } from './deleteAndVoid';
import { addVolumeInc, askCopies, askQuantity, askSplit, askVolume } from './keypadActions';

/**
 * What can be done to lines, by their ids. A window that is opened for a line settles when it has closed, and a write
 * when it is stored.
 */
export const itemActions = {
  edit: editInventory,
  condition: (id: number) => condition.editCondition(id, { save: lines.save }),
  packing: editPacking,
  crating: openCrating,
  quantity: askQuantity,
  volume: askVolume,
  addVolumeInc,
  copy: askCopies,
  split: askSplit,
  special: assignSpecial,
  destination: setMethod,
  assemble: setAssembleFlag,
  /** Voids, or restores one line that is voided; asks first. */
  void: async (ids: readonly number[]) => void (await (await confirmVoidOrRestore(ids))?.()),
  delete: async (ids: readonly number[]) => void (await (await confirmDeletion(ids))?.()),
};
