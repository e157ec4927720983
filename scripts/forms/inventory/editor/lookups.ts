import { autoShow } from '#core/condition/autoShow';
import { getPackersOnJob, packerColumns } from '#core/condition/packers';
import { type FieldLookup, lookupOver } from '#core/toolkit/editor/dynamicModal';
import type { Custcon } from '#database/rows';
import { quantityOf } from '#records/items/packing/figures';
import { isCrateCode, packingOf, stopsCratePacking, withCrates } from '#records/items/packing/packList';
import { custcon } from '#records/jobs/custcon';
import { getBufferList } from '#session/codes';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import * as addressListLookupTemplate from '#templates/diary/addressListLookupTemplate';
import { destTile, roomTile } from '#templates/inventory/placeTiles';

import { countedBy, savePacking } from '../packing/itemMaterials';
import { destList, type PlaceEntry, roomList } from '../places/placeLists';
import { lines } from '../state/lines';
import { storedName } from '../state/place';
import type { Editing, Item, ItemForm } from './editing';
import { changeSchedule, overrideVolume, showVolume } from './formActions';

export type Lookup = FieldLookup<Item>;

/** Shows and writes the code itself. */
export const byCode = (filter: string, more?: Partial<Lookup>): Lookup => ({
  filter,
  column: 'ccode',
  line: 'ccode',
  ...more,
});

const places = (title: string, rows: () => PlaceEntry[], row: typeof roomTile): Lookup =>
  lookupOver<PlaceEntry, Item>(rows, {
    title,
    column: 'cdesc',
    action: true,
    boxes: true,
    template: { row },
    func: (chosen) => storedName(chosen.row.cdesc),
  });

export const rooms = places('Room', roomList, roomTile);
export const destinations = places('Method', destList, destTile);

export const addresses = lookupOver<Custcon, Item>(() => custcon.get({ rp: current.removal.rnumber, isDSPNot: 'Y' }), {
  column: 'cctype',
  template: addressListLookupTemplate,
});

export const packers: Lookup = { filter: 'Labour', rows: getPackersOnJob, column: 'cnumber', ...packerColumns };

export const weights = lookupOver<{ ccode: string }, Item>(
  () => ['Light', 'Medium', 'Heavy'].map((ccode) => ({ ccode })),
  { column: 'ccode' },
);

export const schedules = byCode('Schedule B', { func: changeSchedule });

/** Counted materials are stored at once, and the form shows what has followed from them. */
async function takeCounted(editing: Editing, form: ItemForm): Promise<string> {
  const before = await lines.read(editing.line.tableID);
  await savePacking(editing.ids, editing.storedPacking, editing.counters.packing);
  const after = await lines.read(editing.line.tableID);
  const packing = packingOf(after ?? editing.counters.packing);
  Object.assign(editing, { packing, storedPacking: packing });
  form.set(form.named('dynPackingList') ?? 'rcpacktypelist', packing.rcpacktypelist);
  if (after && after.rccube !== before?.rccube) await showVolume(form, after.rccube);
  await overrideVolume(editing, form);
  const rccube = form.get('rccube') ? measures.calcVolume(form.get('rccube')) : editing.line.rccube;
  editing.countedFor = {
    rcest: quantityOf(form.get('rcest') || editing.line.rcest),
    rccube: measures.volumeOf(rccube),
  };
  return packing.rcpacktype;
}

export const materials = (editing: Editing): Lookup => ({
  ...countedBy(editing.counters),
  title: 'Item Materials',
  filter: 'Packing',
  column: 'cdesc',
  multiple: true,
  sort: 'csort',
  commands: editing.ids.length > 1 ? [] : [autoShow('ShowPackingAddingInventory')],
  preFunc: () => editing.counters.load(editing.packing, lines.get(editing.line.tableID)?.rccubetot ?? ''),
  func: (_, form) => takeCounted(editing, form),
});

export const crates = (editing: Editing): Lookup => ({
  ...materials(editing),
  commands: [],
  rows: () => getBufferList('Packing').filter((row) => !stopsCratePacking() || isCrateCode(row)),
  preFunc: () => editing.counters.load(withCrates(editing.packing), lines.get(editing.line.tableID)?.rccubetot ?? ''),
});
