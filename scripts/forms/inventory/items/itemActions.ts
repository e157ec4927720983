import { condition } from '#core/condition/condition';
import { editInventory, openCrateForm } from '../editor/itemEditor';
import { editPacking } from '../packing/itemMaterials';
import { inventoryItems } from '../state/lines';
import { chooseItemDestination, chooseSpecialHandling, setAssembleFlag } from './codeActions';
import { confirmDeletion, confirmVoidOrRestore } from './deleteAndVoid';
import { addVolumeInc, changeQuantity, changeVolume, copyItem, splitItem } from './keypadActions';

/**
 * Everything that the user can do with items of the inventory. Each action takes the row IDs of one or several items.
 * Its promise resolves when the changes are stored, or when the user has closed the dialog that it opens.
 */
export const itemActions = {
  edit: editInventory,
  condition: (id: number) => condition.editCondition(id, { save: inventoryItems.save }),
  packing: editPacking,
  crating: openCrateForm,
  quantity: changeQuantity,
  volume: changeVolume,
  addVolumeInc, // makes the item larger by one step
  copy: copyItem,
  split: splitItem,
  special: chooseSpecialHandling,
  destination: chooseItemDestination,
  assemble: setAssembleFlag,
  /** Voids the items after a confirmation. A single item that is already voided is restored instead. */
  async void(ids: readonly number[]): Promise<void> {
    const voidOrRestore = await confirmVoidOrRestore(ids);
    await voidOrRestore?.();
  },
  async delete(ids: readonly number[]): Promise<void> {
    const deleteItems = await confirmDeletion(ids);
    await deleteItems?.();
  },
};
