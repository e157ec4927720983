import { autoShow } from '#core/condition/autoShow';
import { getPackersOnJob, packerColumns } from '#core/condition/packers';
import { createRowLookup, type FieldLookup } from '#core/toolkit/editor/dynamicModal';
import type { Custcon } from '#database/rows';
import { parseQuantity } from '#records/items/packing/figures';
import { addMissingCrates, isCrateCode, isCratePackingOff, pickPackingColumns } from '#records/items/packing/packList';
import { custcon } from '#records/jobs/custcon';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import * as addressListLookupTemplate from '#templates/diary/addressListLookupTemplate';
import { destTile, roomTile } from '#templates/inventory/placeTiles';

import { createCounterLookup, savePacking } from '../packing/itemMaterials';
import { destList, type PlaceEntry, roomList } from '../places/placeLists';
import { lines } from '../state/lines';
import { toStoredName } from '../state/selectedPlace';
import type { EditSession, Item, ItemForm } from './editSession';
import { changeSchedule, overrideVolume, setVolumeField } from './formActions';

export type Lookup = FieldLookup<Item>;

/** Shows and writes the code itself. */
export const createCodeLookup = (filter: string, more?: Partial<Lookup>): Lookup => ({
  filter,
  column: 'ccode',
  line: 'ccode',
  ...more,
});

const places = (title: string, rows: () => PlaceEntry[], row: typeof roomTile): Lookup =>
  createRowLookup<PlaceEntry, Item>(rows, {
    title,
    column: 'cdesc',
    action: true,
    boxes: true,
    template: { row },
    func: (chosen) => toStoredName(chosen.row.cdesc),
  });

export const roomLookup = places('Room', roomList, roomTile);
export const destinationLookup = places('Method', destList, destTile);

export const addressLookup = createRowLookup<Custcon, Item>(
  () => custcon.get({ rp: current.removal.rnumber, isDSPNot: 'Y' }),
  {
    column: 'cctype',
    template: addressListLookupTemplate,
  },
);

export const packerLookup: Lookup = { filter: 'Labour', rows: getPackersOnJob, column: 'cnumber', ...packerColumns };

export const weightLookup = createRowLookup<{ ccode: string }, Item>(
  () => ['Light', 'Medium', 'Heavy'].map((ccode) => ({ ccode })),
  { column: 'ccode' },
);

export const scheduleLookup = createCodeLookup('Schedule B', { func: changeSchedule });

/** Counted materials are stored at once, and the form shows what has followed from them. */
async function takeCounted(editing: EditSession, form: ItemForm): Promise<string> {
  const before = await lines.read(editing.line.tableID);
  await savePacking(editing.ids, editing.storedPacking, editing.packCounters.packing);
  const after = await lines.read(editing.line.tableID);
  const packing = pickPackingColumns(after ?? editing.packCounters.packing);
  Object.assign(editing, { packing, storedPacking: packing });
  form.set(form.columnByRole('dynPackingList') ?? 'rcpacktypelist', packing.rcpacktypelist);
  if (after && after.rccube !== before?.rccube) await setVolumeField(form, after.rccube);
  await overrideVolume(editing, form);
  const rccube = form.get('rccube') ? measures.calcVolume(form.get('rccube')) : editing.line.rccube;
  editing.valuesAtCount = {
    rcest: parseQuantity(form.get('rcest') || editing.line.rcest),
    rccube: measures.totalVolume(rccube),
  };
  return packing.rcpacktype;
}

export const createMaterialLookup = (editing: EditSession): Lookup => ({
  ...createCounterLookup(editing.packCounters),
  title: 'Item Materials',
  filter: 'Packing',
  column: 'cdesc',
  multiple: true,
  sort: 'csort',
  commands: editing.ids.length > 1 ? [] : [autoShow('ShowPackingAddingInventory')],
  preFunc: () => editing.packCounters.load(editing.packing, lines.get(editing.line.tableID)?.rccubetot ?? ''),
  func: (_, form) => takeCounted(editing, form),
});

export const createCrateLookup = (editing: EditSession): Lookup => ({
  ...createMaterialLookup(editing),
  commands: [],
  rows: () => getBufferList('Packing').filter((row) => !isCratePackingOff() || isCrateCode(row)),
  preFunc: () =>
    editing.packCounters.load(addMissingCrates(editing.packing), lines.get(editing.line.tableID)?.rccubetot ?? ''),
});
