import { html } from 'lit';
import { autoShowCommand } from '#core/condition/autoShow';
import { titleWithItem } from '#core/condition/draft';
import { photoStrip } from '#core/media/photoViews';
import { filesOf } from '#core/media/stored/fileList';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { weightsInBothUnits } from '#records/items/adding/itemValues';
import { addMissingCrates } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import { discardAddedItem } from '../adding/undo';
import { confirmDeletion, confirmVoidOrRestore } from '../items/deleteAndVoid';
import { modeOf } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { EditSession, type ItemFormValues } from './editSession';
import { adjustFields } from './fields/adjustFields';
import { editItem, editProduct } from './fields/assetFields';
import { crateFields, editMulti, editorFields } from './fields/itemFields';
import { editVehicle } from './fields/vehicleFields';
import { createAssetSaveHandlers, createItemSaveHandlers, createMultiItemSaveHandlers } from './saving';

type FormDescription = Omit<DynamicModalDescription<ItemFormValues>, 'item' | 'table'> & {
  /** The item was added only for this form. */
  isItemDiscardedOnCancel?: boolean;
};

const autoshow = autoShowCommand('ShowEditorAddingInventory');

function describeAssetForm(editing: EditSession, isNew: boolean): FormDescription {
  const isItemOfProduct = modeOf(editing.openedItem) === 'A';
  if (isItemOfProduct) {
    const deleteOverride = () => confirmDeletion(editing.ids);
    return {
      title: 'Edit Item',
      values: editItem(),
      buttons: { autoshow },
      deleteOverride,
      ...createAssetSaveHandlers(editing),
    };
  }
  return {
    title: isNew ? 'Add New Product' : 'Edit Product',
    values: editProduct(editing, isNew),
    isItemDiscardedOnCancel: isNew,
    ...createAssetSaveHandlers(editing, { rcnewproduct: 'Y' }),
  };
}

const describeMultiItemForm = (editing: EditSession): FormDescription => ({
  title: 'Edit Item',
  values: editMulti(editing),
  ...(inventoryState.mode === 'A'
    ? { voidOverride: () => confirmVoidOrRestore(editing.ids) }
    : { deleteOverride: () => confirmDeletion(editing.ids) }),
  ...createMultiItemSaveHandlers(editing),
});

function describeItemForm(editing: EditSession, isNew: boolean): FormDescription {
  const isVehicle = editing.openedItem.rctype === 'Vehicle';
  return {
    title: titleWithItem(isVehicle ? 'Edit Vehicle' : 'Edit Item', editing.openedItem),
    values: adjustFields((isVehicle ? editVehicle : editorFields)(editing)),
    buttons: { autoshow },
    isItemDiscardedOnCancel: isNew && !isVehicle,
    ...createItemSaveHandlers(editing),
  };
}

function openForm({ openedItem: item, packing, ids }: EditSession, description: FormDescription) {
  const { rpidnumber: jobNumber } = item;
  const photoOwner = { rp: jobNumber, table: 'Remcost', item: String(item.tableID) };
  return dynamicModal.open<ItemFormValues>({
    ...description,
    table: 'Remcost',
    item: { ...item, ...packing, ...weightsInBothUnits(item), xpad: remcost.getCratePadding() },
    draftKey: ids.join(' '),
    photos: () =>
      filesOf(photoOwner).length
        ? html`${photoStrip(photoOwner)}`
        : html`<p class="sub">${translate('No photos yet.')}</p>`,
  });
}

/** If there are several items, the form shows the last one. Returns undefined if the user cancels. */
export async function editInventory(ids: readonly number[], { isNew = false } = {}) {
  const item = await inventoryItems.read(ids.at(-1) ?? 0);
  if (!item) return undefined;
  const { isAssetJob } = inventoryState;
  const editing = new EditSession(item, isAssetJob ? undefined : [...ids]);
  const describeRemovalForm = ids.length > 1 ? describeMultiItemForm : describeItemForm;
  const describeForm = isAssetJob ? describeAssetForm : describeRemovalForm;
  const description = describeForm(editing, isNew);
  const outcome = await openForm(editing, description);
  const isCancelled = !outcome;
  if (isCancelled && description.isItemDiscardedOnCancel) await discardAddedItem(item.tableID);
  return outcome && (outcome.status === 'deleted' ? 'deleted' : 'saved');
}

export async function openCrateForm(id: number): Promise<void> {
  const item = await inventoryItems.read(id);
  if (!item) return;
  const editing = new EditSession(item);
  // The crates are stored when the user saves the form, or the dialog in which they count the materials.
  editing.packing = addMissingCrates(item);
  await openForm(editing, {
    title: titleWithItem('Crating', item),
    values: crateFields(editing),
    ...createItemSaveHandlers(editing),
  });
}
