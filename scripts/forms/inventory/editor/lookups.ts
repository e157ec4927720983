import { autoShowCommand } from '#core/condition/autoShow';
import { packerLookupOptions, readPossiblePackers } from '#core/condition/packers';
import { createRowLookup, type FieldLookup } from '#core/toolkit/editor/dynamicModal';
import type { Custcon } from '#database/rows';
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
import { inventoryLines } from '../state/lines';
import { toStoredPlaceName } from '../state/selectedPlace';
import type { EditSession, ItemForm, ItemFormValues } from './editSession';
import { applyCustomsCode, overrideVolume, setVolumeField } from './formActions';

export type ItemLookup = FieldLookup<ItemFormValues>;

/** Returns a lookup for the codes of one kind, such as "Colour". It shows and stores the code, not its description. */
export const createCodeLookup = (kind: string, options?: Partial<ItemLookup>): ItemLookup => ({
  filter: kind,
  column: 'ccode',
  line: 'ccode',
  ...options,
});

/** Returns a lookup that shows rooms or destinations as tiles. For "Blank", the field becomes empty. */
const createPlaceLookup = (title: string, getPlaces: () => PlaceEntry[], row: typeof roomTile): ItemLookup =>
  createRowLookup<PlaceEntry, ItemFormValues>(getPlaces, {
    title,
    column: 'cdesc',
    action: true,
    boxes: true,
    template: { row },
    func: (choice) => toStoredPlaceName(choice.row.cdesc),
  });

export const roomLookup = createPlaceLookup('Room', roomList, roomTile);
export const destinationLookup = createPlaceLookup('Method', destList, destTile);

export const addressLookup = createRowLookup<Custcon, ItemFormValues>(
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
 * Stores the packing materials that the user has counted for an item in its form. They are stored before the form
 * itself is saved. Then shows in the form what has changed with them, such as the volume. Returns the text for the
 * field.
 */
async function storeCountedMaterials(editing: EditSession, form: ItemForm): Promise<string> {
  const lineBefore = await inventoryLines.read(editing.line.tableID);
  await savePacking(editing.ids, editing.storedPacking, editing.packCounters.packing);
  const lineAfter = await inventoryLines.read(editing.line.tableID);
  const packing = pickPackingColumns(lineAfter ?? editing.packCounters.packing);
  Object.assign(editing, { packing, storedPacking: packing });
  form.set(form.columnByRole('dynPackingList') ?? 'rcpacktypelist', packing.rcpacktypelist);
  if (lineAfter && lineAfter.rccube !== lineBefore?.rccube) await setVolumeField(form, lineAfter.rccube);
  await overrideVolume(editing, form);
  // Remember the quantity and volume for which the materials were counted. They are adjusted only to later changes.
  const rccube = form.get('rccube') ? measures.calcVolume(form.get('rccube')) : editing.line.rccube;
  editing.valuesAtCount = {
    rcest: parseQuantity(form.get('rcest') || editing.line.rcest),
    rccube: measures.totalVolume(rccube),
  };
  return packing.rcpacktype;
}

/**
 * Returns the lookup in which the user counts the packing materials of an item. It shows a counter for each material.
 */
export const createMaterialLookup = (editing: EditSession): ItemLookup => ({
  ...createCounterLookup(editing.packCounters),
  title: 'Item Materials',
  filter: 'Packing',
  column: 'cdesc',
  multiple: true,
  sort: 'csort',
  commands: editing.ids.length > 1 ? [] : [autoShowCommand('ShowPackingAddingInventory')],
  preFunc: () => editing.packCounters.load(editing.packing, inventoryLines.get(editing.line.tableID)?.rccubetot ?? ''),
  func: (_, form) => storeCountedMaterials(editing, form),
});

/**
 * Returns the lookup for the packing materials in the form of a crate. It already counts one crate of each kind. If the
 * office has switched this off, it lists only the crates.
 */
export const createCrateLookup = (editing: EditSession): ItemLookup => ({
  ...createMaterialLookup(editing),
  commands: [],
  rows: () => getBufferList('Packing').filter((row) => !isCratePackingOff() || isCrateMaterial(row)),
  preFunc: () =>
    editing.packCounters.load(
      addMissingCrates(editing.packing),
      inventoryLines.get(editing.line.tableID)?.rccubetot ?? '',
    ),
});
