import { condition } from '#core/condition/condition';
import { editInventory, openCrateForm } from '../editor/itemEditor';
import { editPacking } from '../packing/itemMaterials';
import { inventoryItems } from '../state/lines';
import { chooseItemDestination, chooseSpecialHandling, setAssembleFlag } from './codeActions';
import { confirmDeletion, confirmVoidOrRestore } from './deleteAndVoid';
import { addVolumeInc, changeQuantity, changeVolume, copyItem, splitItem } from './keypadActions';

/** Each promise resolves when the changes are stored, or when the user has closed the dialog that the action opens. */
export const itemActions = {
  edit: editInventory,
  condition: (id: number) => condition.editCondition(id, { save: inventoryItems.save }),
  packing: editPacking,
  crating: openCrateForm,
  quantity: changeQuantity,
  volume: changeVolume,
  addVolumeInc,
  copy: copyItem,
  split: splitItem,
  special: chooseSpecialHandling,
  destination: chooseItemDestination,
  assemble: setAssembleFlag,
  async void(ids: readonly number[]): Promise<void> {
    const voidOrRestore = await confirmVoidOrRestore(ids);
    await voidOrRestore?.();
  },
  async delete(ids: readonly number[]): Promise<void> {
    const deleteItems = await confirmDeletion(ids);
    await deleteItems?.();
  },
};
