import { html } from 'lit';
import { autoShow } from '#core/condition/autoShow';
import { titleWithItem } from '#core/condition/draft';
import { photoStrip } from '#core/media/photoViews';
import { filesOf } from '#core/media/stored/fileList';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { weightsInBothUnits } from '#records/items/adding/itemFigures';
import { addMissingCrates } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import { discardAddedLine } from '../adding/undo';
import { confirmDeletion, confirmVoidOrRestore } from '../items/deleteAndVoid';
import { modeOf } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { EditSession, type Item } from './editSession';
import { adjustFields } from './fields/adjustFields';
import { editItem, editProduct } from './fields/assetFields';
import { crateFields, editMulti, editorFields } from './fields/itemFields';
import { editVehicle } from './fields/vehicleFields';
import { createAssetSaveHandlers, createLineSaveHandlers, createMultiLineSaveHandlers } from './saving';

type FieldSet = Omit<DynamicModalDescription<Item>, 'item' | 'table'> & {
  /** The line was added for this form only: without a save it goes again. */
  isTrial?: boolean;
};

const autoshow = autoShow('ShowEditorAddingInventory');

function assetSet(editing: EditSession, isNew: boolean): FieldSet {
  if (modeOf(editing.line) === 'A') {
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
    isTrial: isNew,
    ...createAssetSaveHandlers(editing, { rcnewproduct: 'Y' }),
  };
}

const multiSet = (editing: EditSession): FieldSet => ({
  title: 'Edit Item',
  values: editMulti(editing),
  ...(inventoryState.mode === 'A'
    ? { voidOverride: () => confirmVoidOrRestore(editing.ids) }
    : { deleteOverride: () => confirmDeletion(editing.ids) }),
  ...createMultiLineSaveHandlers(editing),
});

function singleSet(editing: EditSession, isNew: boolean): FieldSet {
  const isVehicle = editing.line.rctype === 'Vehicle';
  return {
    title: titleWithItem(isVehicle ? 'Edit Vehicle' : 'Edit Item', editing.line),
    values: adjustFields((isVehicle ? editVehicle : editorFields)(editing)),
    buttons: { autoshow },
    isTrial: isNew && !isVehicle,
    ...createLineSaveHandlers(editing),
  };
}

function open({ line, packing, ids }: EditSession, set: FieldSet) {
  const owner = { rp: line.rpidnumber, table: 'Remcost', item: String(line.tableID) };
  return dynamicModal.open<Item>({
    ...set,
    table: 'Remcost',
    item: { ...line, ...packing, ...weightsInBothUnits(line), xpad: remcost.getCratePadding() },
    draftKey: ids.join(' '),
    photos: () =>
      filesOf(owner).length ? html`${photoStrip(owner)}` : html`<p class="sub">${translate('No photos yet.')}</p>`,
  });
}

/** Of several lines the form shows the last. */
export async function editInventory(ids: readonly number[], { isNew = false } = {}) {
  const line = await lines.read(ids.at(-1) ?? 0);
  if (!line) return undefined;
  const editing = new EditSession(line, inventoryState.isAssetJob ? undefined : [...ids]);
  const set = (inventoryState.isAssetJob ? assetSet : ids.length > 1 ? multiSet : singleSet)(editing, isNew);
  const outcome = await open(editing, set);
  if (!outcome && set.isTrial) await discardAddedLine(line.tableID);
  return outcome && (outcome.status === 'deleted' ? 'deleted' : 'saved');
}

/** The crate is stored with the form, whose dimensions and padding give the volume. */
export async function openCrating(id: number): Promise<void> {
  const line = await lines.read(id);
  if (!line) return;
  const editing = new EditSession(line);
  editing.packing = addMissingCrates(line);
  await open(editing, {
    title: titleWithItem('Crating', line),
    values: crateFields(editing),
    ...createLineSaveHandlers(editing),
  });
}
