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
  /** Whether the item was added only for this form. Then it is deleted if the user cancels the form. */
  isItemDiscardedOnCancel?: boolean;
};

/** The switch with which users decide whether the form opens automatically for each new item. */
const autoshow = autoShowCommand('ShowEditorAddingInventory');

/**
 * Describes the form in asset management, for a product such as "Office chair", or for a single item of a product. Only
 * items can be deleted in it.
 */
function describeAssetForm(editing: EditSession, isNew: boolean): FormDescription {
  // Products are stored as estimated items ("E"), and their items as actual ones ("A").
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

/** Describes the form for several inventory items. Estimated items can be deleted in it, actual ones only voided. */
const describeMultiItemForm = (editing: EditSession): FormDescription => ({
  title: 'Edit Item',
  values: editMulti(editing),
  ...(inventoryState.mode === 'A'
    ? { voidOverride: () => confirmVoidOrRestore(editing.ids) }
    : { deleteOverride: () => confirmDeletion(editing.ids) }),
  ...createMultiItemSaveHandlers(editing),
});

/** Describes the form for a single inventory item: a piece of furniture, a carton or a vehicle. */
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

/** Opens a form with the values and photos of an inventory item. `ids` are the row IDs of all items that it edits. */
function openForm({ openedItem: item, packing, ids }: EditSession, description: FormDescription) {
  const { rpidnumber: jobNumber } = item;
  const photoOwner = { rp: jobNumber, table: 'Remcost', item: String(item.tableID) };
  return dynamicModal.open<ItemFormValues>({
    ...description,
    table: 'Remcost',
    item: { ...item, ...packing, ...weightsInBothUnits(item), xpad: remcost.getCratePadding() },
    draftKey: ids.join(' '), // identifies the unsaved entries, in case the app ends
    photos: () =>
      filesOf(photoOwner).length
        ? html`${photoStrip(photoOwner)}`
        : html`<p class="sub">${translate('No photos yet.')}</p>`,
  });
}

/**
 * Opens the form in which the user edits one or several inventory items. If there are several, the form shows the
 * values of the last one. Returns "saved" or "deleted", or undefined if the user cancels. A new item is then removed
 * again.
 */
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

/**
 * Opens the form in which the user plans a crate for an item. It calculates the volume from the dimensions of the item
 * and the padding of the crate. The crate is added to the item only when the user saves the form.
 */
export async function openCrateForm(id: number): Promise<void> {
  const item = await inventoryItems.read(id);
  if (!item) return;
  const editing = new EditSession(item);
  // This only changes what the form shows.
  editing.packing = addMissingCrates(item);
  await openForm(editing, {
    title: titleWithItem('Crating', item),
    values: crateFields(editing),
    ...createItemSaveHandlers(editing),
  });
}
