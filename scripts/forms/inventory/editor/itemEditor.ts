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
import { discardAddedLine } from '../adding/undo';
import { confirmDeletion, confirmVoidOrRestore } from '../items/deleteAndVoid';
import { modeOf } from '../state/line';
import { inventoryLines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { EditSession, type ItemFormValues } from './editSession';
import { adjustFields } from './fields/adjustFields';
import { editItem, editProduct } from './fields/assetFields';
import { crateFields, editMulti, editorFields } from './fields/itemFields';
import { editVehicle } from './fields/vehicleFields';
import { createAssetSaveHandlers, createLineSaveHandlers, createMultiLineSaveHandlers } from './saving';

type FormDescription = Omit<DynamicModalDescription<ItemFormValues>, 'item' | 'table'> & {
  /** Whether the line was added only for this form. Then it is deleted if the user cancels the form. */
  isLineDiscardedOnCancel?: boolean;
};

/** The switch with which users decide whether the form opens by itself for each new item. */
const autoshow = autoShowCommand('ShowEditorAddingInventory');

/** Describes the form for a line of asset management: a product, or an item of a product. */
function describeAssetForm(editing: EditSession, isNew: boolean): FormDescription {
  const isItem = modeOf(editing.line) === 'A';
  if (isItem) {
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
    isLineDiscardedOnCancel: isNew,
    ...createAssetSaveHandlers(editing, { rcnewproduct: 'Y' }),
  };
}

/** Describes the form for several lines. Estimated lines can be deleted in it, actual ones only voided. */
const describeMultiLineForm = (editing: EditSession): FormDescription => ({
  title: 'Edit Item',
  values: editMulti(editing),
  ...(inventoryState.mode === 'A'
    ? { voidOverride: () => confirmVoidOrRestore(editing.ids) }
    : { deleteOverride: () => confirmDeletion(editing.ids) }),
  ...createMultiLineSaveHandlers(editing),
});

function describeLineForm(editing: EditSession, isNew: boolean): FormDescription {
  const isVehicle = editing.line.rctype === 'Vehicle';
  return {
    title: titleWithItem(isVehicle ? 'Edit Vehicle' : 'Edit Item', editing.line),
    values: adjustFields((isVehicle ? editVehicle : editorFields)(editing)),
    buttons: { autoshow },
    isLineDiscardedOnCancel: isNew && !isVehicle,
    ...createLineSaveHandlers(editing),
  };
}

/** Opens a form with the values of the line, and with its photos. */
function openForm({ line, packing, ids }: EditSession, description: FormDescription) {
  const photoOwner = { rp: line.rpidnumber, table: 'Remcost', item: String(line.tableID) };
  return dynamicModal.open<ItemFormValues>({
    ...description,
    table: 'Remcost',
    item: { ...line, ...packing, ...weightsInBothUnits(line), xpad: remcost.getCratePadding() },
    draftKey: ids.join(' '),
    photos: () =>
      filesOf(photoOwner).length
        ? html`${photoStrip(photoOwner)}`
        : html`<p class="sub">${translate('No photos yet.')}</p>`,
  });
}

/**
 * Opens the form in which the user edits one or several lines of the inventory. If there are several, it shows the
 * values of the last one. Returns undefined if the user cancels.
 */
export async function editInventory(ids: readonly number[], { isNew = false } = {}) {
  const line = await inventoryLines.read(ids.at(-1) ?? 0);
  if (!line) return undefined;
  const { isAssetJob } = inventoryState;
  const editing = new EditSession(line, isAssetJob ? undefined : [...ids]);
  const describeRemovalForm = ids.length > 1 ? describeMultiLineForm : describeLineForm;
  const description = (isAssetJob ? describeAssetForm : describeRemovalForm)(editing, isNew);
  const outcome = await openForm(editing, description);
  if (!outcome && description.isLineDiscardedOnCancel) await discardAddedLine(line.tableID);
  return outcome && (outcome.status === 'deleted' ? 'deleted' : 'saved');
}

/**
 * Opens the form for the crate of an item. The volume of the item is calculated from its dimensions and the padding of
 * the crate. The crate itself is stored only when the user saves the form.
 */
export async function openCrating(id: number): Promise<void> {
  const line = await inventoryLines.read(id);
  if (!line) return;
  const editing = new EditSession(line);
  editing.packing = addMissingCrates(line);
  await openForm(editing, {
    title: titleWithItem('Crating', line),
    values: crateFields(editing),
    ...createLineSaveHandlers(editing),
  });
}
