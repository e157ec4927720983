import { autoShowCommand } from '#core/condition/autoShow';
import { packerLookupOptions, readPossiblePackers } from '#core/condition/packers';
import { createRowLookup, type FieldLookup } from '#core/toolkit/editor/dynamicModal';
import type { Contact } from '#database/rows';
import {
  addMissingCrates,
  isCrateMaterial,
  isCratePackingOff,
  pickPackingColumns,
} from '#records/items/packing/packList';
import { parseQuantity } from '#records/items/packing/quantityChanges';
import { custcon } from '#records/jobs/custcon';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import * as addressListLookupTemplate from '#templates/diary/addressListLookupTemplate';
import { destTile, roomTile } from '#templates/inventory/placeTiles';
import { createCounterLookup, savePacking } from '../packing/itemMaterials';
import { destList, type PlaceEntry, roomList } from '../places/placeLists';
import { inventoryItems } from '../state/lines';
import { toStoredPlaceName } from '../state/selectedPlace';
import type { EditSession, ItemForm, ItemFormValues } from './editSession';
import { applyCustomsCode, overrideVolume, setVolumeField } from './formActions';

export type ItemLookup = FieldLookup<ItemFormValues>;

/**
 * Returns the pick list of a form field for one kind of reference data, such as "Colour". It shows and stores the short
 * code of each entry, not its description.
 */
export const createCodeLookup = (kind: string, options?: Partial<ItemLookup>): ItemLookup => ({
  filter: kind,
  column: 'ccode',
  line: 'ccode',
  ...options,
});

/** Returns a pick list that shows rooms or destinations as tiles. If the user taps "Blank", the field becomes empty. */
const createPlaceLookup = (title: string, getPlaces: () => PlaceEntry[], row: typeof roomTile): ItemLookup =>
  createRowLookup<PlaceEntry, ItemFormValues>(getPlaces, {
    title,
    column: 'cdesc',
    action: true, // larger rows
    boxes: true, // side by side
    template: { row },
    // Returns the value for the field.
    func: (choice) => toStoredPlaceName(choice.row.cdesc),
  });

export const roomLookup = createPlaceLookup('Room', roomList, roomTile);
export const destinationLookup = createPlaceLookup('Method', destList, destTile);

/** The pick list with the addresses of the current job, such as "Uplift" and "Delivery". */
export const addressLookup = createRowLookup<Contact, ItemFormValues>(
  () => custcon.get({ rp: current.removal.rnumber, isDSPNot: 'Y' }),
  {
    column: 'cctype',
    template: addressListLookupTemplate,
  },
);

export const packerLookup: ItemLookup = {
  filter: 'Labour',
  rows: readPossiblePackers,
  column: 'cnumber',
  ...packerLookupOptions,
};

export const weightLookup = createRowLookup<{ ccode: string }, ItemFormValues>(
  () => ['Light', 'Medium', 'Heavy'].map((ccode) => ({ ccode })),
  { column: 'ccode' },
);

export const customsCodeLookup = createCodeLookup('Schedule B', { func: applyCustomsCode });

/**
 * Stores the packing materials that the user has counted for an item, while its form is still open. Cartons have a
 * volume of their own, so this may change the volume of the item, which is then updated in the form. Returns the names
 * of the materials as the text for the packing field.
 */
async function storeMaterialsAndUpdateForm(editing: EditSession, form: ItemForm): Promise<string> {
  const { tableID: itemId, rccube: initialVolume, rcest: initialQuantity } = editing.openedItem;
  const itemBefore = await inventoryItems.read(itemId);
  await savePacking(editing.ids, editing.storedPacking, editing.packCounters.packing);
  const itemAfter = await inventoryItems.read(itemId);
  const packing = pickPackingColumns(itemAfter ?? editing.packCounters.packing);
  Object.assign(editing, { packing, storedPacking: packing });
  const { rcpacktypelist: materialCodes, rcpacktype: materialNames } = packing;
  form.set(form.columnByRole('dynPackingList') ?? 'rcpacktypelist', materialCodes);
  const newVolume = itemAfter?.rccube;
  const hasVolumeChanged = newVolume !== itemBefore?.rccube;
  if (newVolume !== undefined && hasVolumeChanged) await setVolumeField(form, newVolume);
  // If the user has entered all dimensions, the volume is calculated from these instead.
  await overrideVolume(editing, form);
  // Remember for which quantity and volume the materials were counted. Only later changes of these adjust the
  // materials.
  const enteredVolume = form.get('rccube');
  const volume = enteredVolume ? measures.calcVolume(enteredVolume) : initialVolume;
  const quantity = parseQuantity(form.get('rcest') || initialQuantity);
  editing.sizeAtLastCount = { rcest: quantity, rccube: measures.totalVolume(volume) };
  return materialNames;
}

/** Returns the volume of all pieces of the edited item, from which the quantity of wrapping material is calculated. */
const getTotalVolume = ({ openedItem }: EditSession): string => inventoryItems.get(openedItem.tableID)?.rccubetot ?? '';

/** Returns the pick list in which the user counts the packing materials of an item. Each material has a counter. */
export const createMaterialLookup = (editing: EditSession): ItemLookup => ({
  ...createCounterLookup(editing.packCounters),
  title: 'Item Materials',
  filter: 'Packing',
  column: 'cdesc',
  multiple: true,
  sort: 'csort',
  commands: editing.ids.length > 1 ? [] : [autoShowCommand('ShowPackingAddingInventory')],
  // `preFunc` runs before the list opens. `func` runs when the user saves it, and returns the text for the field.
  preFunc: () => editing.packCounters.load(editing.packing, getTotalVolume(editing)),
  func: (_, form) => storeMaterialsAndUpdateForm(editing, form),
});

/**
 * Returns the pick list for the packing materials in the form with which the user plans a crate. It starts with one
 * crate of each kind. If the office has turned this off (`isCratePackingOff`), it starts without crates, but lists only
 * these.
 */
export const createCrateLookup = (editing: EditSession): ItemLookup => ({
  ...createMaterialLookup(editing),
  commands: [],
  rows: () => getBufferList('Packing').filter((row) => !isCratePackingOff() || isCrateMaterial(row)),
  preFunc: () => editing.packCounters.load(addMissingCrates(editing.packing), getTotalVolume(editing)),
});
