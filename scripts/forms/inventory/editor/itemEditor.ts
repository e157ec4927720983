import { html } from 'lit';
import { autoShow } from '#core/condition/autoShow';
import { titled } from '#core/condition/draft';
import { photoStrip } from '#core/media/photoViews';
import { filesOf } from '#core/media/stored/shelf';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { weightsIn } from '#records/items/adding/itemFigures';
import { withCrates } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { translate } from '#session/language/translation';
import { withdraw } from '../adding/undo';
import { deleting, voiding } from '../items/removing';
import { modeOf } from '../state/line';
import { lines } from '../state/lines';
import { screen } from '../state/screen';
import { Editing, type Item } from './editing';
import { adjusted } from './fields/adjusted';
import { editItem, editProduct } from './fields/assetFields';
import { crating, edit, editMulti } from './fields/itemFields';
import { editVehicle } from './fields/vehicleFields';
import { saveAsset, saveMulti, saveSingle } from './saving';

type FieldSet = Omit<DynamicModalDescription<Item>, 'item' | 'table'> & {
  /** The line was added for this form only: without a save it goes again. */
  isTrial?: boolean;
};

const autoshow = autoShow('ShowEditorAddingInventory');

function assetSet(editing: Editing, isNew: boolean): FieldSet {
  if (modeOf(editing.line) === 'A') {
    const deleteOverride = () => deleting(editing.ids);
    return { title: 'Edit Item', values: editItem(), buttons: { autoshow }, deleteOverride, ...saveAsset(editing) };
  }
  return {
    title: isNew ? 'Add New Product' : 'Edit Product',
    values: editProduct(editing, isNew),
    isTrial: isNew,
    ...saveAsset(editing, { rcnewproduct: 'Y' }),
  };
}

const multiSet = (editing: Editing): FieldSet => ({
  title: 'Edit Item',
  values: editMulti(editing),
  ...(screen.mode === 'A'
    ? { voidOverride: () => voiding(editing.ids) }
    : { deleteOverride: () => deleting(editing.ids) }),
  ...saveMulti(editing),
});

function singleSet(editing: Editing, isNew: boolean): FieldSet {
  const isVehicle = editing.line.rctype === 'Vehicle';
  return {
    title: titled(isVehicle ? 'Edit Vehicle' : 'Edit Item', editing.line),
    values: adjusted((isVehicle ? editVehicle : edit)(editing)),
    buttons: { autoshow },
    isTrial: isNew && !isVehicle,
    ...saveSingle(editing),
  };
}

function open({ line, packing, ids }: Editing, set: FieldSet) {
  const owner = { rp: line.rpidnumber, table: 'Remcost', item: String(line.tableID) };
  return dynamicModal.open<Item>({
    ...set,
    table: 'Remcost',
    item: { ...line, ...packing, ...weightsIn(line), xpad: remcost.getCratePadding() },
    keptAs: ids.join(' '),
    photos: () =>
      filesOf(owner).length ? html`${photoStrip(owner)}` : html`<p class="sub">${translate('No photos yet.')}</p>`,
  });
}

/** Of several lines the form shows the last. */
export async function editInventory(ids: readonly number[], { isNew = false } = {}) {
  const line = await lines.read(ids.at(-1) ?? 0);
  if (!line) return undefined;
  const editing = new Editing(line, screen.isAssets ? undefined : [...ids]);
  const set = (screen.isAssets ? assetSet : ids.length > 1 ? multiSet : singleSet)(editing, isNew);
  const outcome = await open(editing, set);
  if (!outcome && set.isTrial) await withdraw(line.tableID);
  return outcome && (outcome.how === 'deleted' ? 'deleted' : 'saved');
}

/** The crate is stored with the form, whose dimensions and padding give the volume. */
export async function addCrate(id: number): Promise<void> {
  const line = await lines.read(id);
  if (!line) return;
  const editing = new Editing(line);
  editing.packing = withCrates(line);
  await open(editing, { title: titled('Crating', line), values: crating(editing), ...saveSingle(editing) });
}
