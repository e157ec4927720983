/*
 * This is the list of things that can be done to a tapped item, each under the text that describes
 * it. The helpers build these functions from their fixed values, so that a caller needs to pass
 * only the item's ID. Input for the keypad or form is prepared when the function runs, immediately
 * before the action that asks for it. The inventory must be open, because the functions read and
 * write its state.
 */
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { ReferenceData } from '#database/rows';
import { addInventoryItems, getNewItemDefaults } from '#forms/inventory/adding/addLines';
import { itemActions } from '#forms/inventory/items/itemActions';
import { mockKeypad } from '#forms/inventory/items/items.fixture';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { PackCounters } from '#forms/inventory/packing/packCounters';
import { inventoryItems } from '#forms/inventory/state/lines';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';

/** Is done in the open inventory. `id` is the item that the user has tapped. */
export type ItemWork = (id: number) => Promise<unknown>;

/**
 * The ID is ignored, as a new item depends on no other. The defaults are read when the item is
 * added, so it gets those that are set at that moment.
 */
const addEntry =
  (entry: Partial<ReferenceData>): ItemWork =>
  () =>
    inventoryItems.write((writer) => addInventoryItems(writer, [entry], getNewItemDefaults()));

/**
 * The keypad has to be ready before the action starts, because the action asks for the number
 * itself.
 */
const typeNumber =
  (text: string, action: ItemWork): ItemWork =>
  (id) => {
    mockKeypad(text);
    return action(id);
  };

const fillInForm =
  (texts: Record<string, string>): ItemWork =>
  (id) => {
    fillInNextForm(texts);
    return itemActions.edit([id]);
  };

const countMaterial =
  (material: string): ItemWork =>
  async (id) => {
    const item = (await inventoryItems.read(id))!;
    const counters = new PackCounters();
    // Loads what is already packed before counting one more. `savePacking` gets the whole packing,
    // so without this step the earlier materials would be missing from it.
    counters.load(item, item.rccubetot);
    counters.incPacking(material);
    await savePacking([id], item, counters.packing);
  };

/**
 * The two entries differ in volume, weight, price and packing list, so the same work leads to
 * different numbers on each.
 */
const sofa = { cdesc: 'Sofa', cmeters: '1.20', ckgs: '45', clbs: '99', ccost: '99.50', cpacktypelist: 'WRAP,,0' };
const lamp = { cdesc: 'Lamp', cmeters: '0.07', ckgs: '2.5', clbs: '5.5', ccost: '25', cpacktypelist: 'CTN,,2' };

/** By what a failed test prints. */
export const itemWork: Record<string, ItemWork> = {
  'adds a sofa': addEntry(sofa),
  'adds a lamp': addEntry(lamp),
  'counts one more': (id) => inventoryItems.change(id, createQuantityIncrement),
  'types the quantity 1': typeNumber('1', itemActions.quantity),
  'types the quantity 2': typeNumber('2', itemActions.quantity),
  'types the quantity 5': typeNumber('5', itemActions.quantity),
  'types the volume 0.1': typeNumber('0.1', itemActions.volume),
  'types the volume 0.3': typeNumber('0.3', itemActions.volume),
  'types the volume 2': typeNumber('2', itemActions.volume),
  'adds a step to the volume': itemActions.addVolumeInc,
  'fills in a description': fillInForm({ rcdesc: 'Thing' }),
  'fills in the quantity 2': fillInForm({ rcest: '2' }),
  'fills in the volume 0.5': fillInForm({ rccube: '0.5' }),
  'fills in the quantity 4 and the volume 0.25': fillInForm({ rcest: '4', rccube: '0.25' }),
  'fills in the value 120': fillInForm({ rcinstotal: '120' }),
  'fills in the dimensions': fillInForm({ rcdepth: '100', rcwidth: '50', rcheight: '40' }),
  'adds wrap': countMaterial('WRAP'),
  'adds a carton': countMaterial('CTN'),
  'adds a crate': countMaterial('CRT'),
  'makes 2 copies': typeNumber('2', itemActions.copy),
  'splits it in 2': typeNumber('2', itemActions.split),
  'splits it in 3': typeNumber('3', itemActions.split),
  'voids or restores it': (id) => itemActions.void([id]),
};
