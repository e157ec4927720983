import { expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { JobLine, ReferenceData } from '#database/rows';
import { addInventoryItems, getNewItemDefaults } from '#forms/inventory/adding/addLines';
import { itemActions } from '#forms/inventory/items/itemActions';
import { addItem, configureInventory, mockKeypad, openEmptyInventory } from '#forms/inventory/items/items.fixture';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { PackCounters } from '#forms/inventory/packing/packCounters';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { parsePackList } from '#records/items/packing/packList';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import type { Dice } from '../simulation';
import { runRandomTest, seeds } from './randomTest';

/*
 * Some offices write the figure 2 as "2.00". The same taps must then lead to the same figures. So everything is done in
 * two jobs. After each action, the second job gets the figures of the first one, as such an office writes them.
 */

const FIRST_JOB = '1234';
const SECOND_JOB = '1235';

type ItemWork = (id: number) => Promise<unknown>;

const addEntry =
  (entry: Partial<ReferenceData>): ItemWork =>
  () =>
    inventoryItems.write((writer) => addInventoryItems(writer, [entry], getNewItemDefaults()));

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
    counters.load(item, item.rccubetot);
    counters.incPacking(material);
    await savePacking([id], item, counters.packing);
  };

const sofa = { cdesc: 'Sofa', cmeters: '1.20', ckgs: '45', clbs: '99', ccost: '99.50', cpacktypelist: 'WRAP,,0' };
const lamp = { cdesc: 'Lamp', cmeters: '0.07', ckgs: '2.5', clbs: '5.5', ccost: '25', cpacktypelist: 'CTN,,2' };

const work: Record<string, ItemWork> = {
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

const figureColumns =
  'rcest rccube rccubetot rcvoidvol rckgs rckgstotal rclbs rclbstotal rcinstotal rcinsvalue rcpackqty rcprice'.split(
    ' ',
  ) as (keyof JobLine)[];

const readItems = async (jobNumber: string): Promise<JobLine[]> =>
  (await remcost.get({ rp: jobNumber })).sort((a, b) => a.tableID - b.tableID);

const figuresOf = (item: JobLine): Record<string, number> =>
  Object.fromEntries([
    ...figureColumns.map((column) => [column, Number(item[column])]),
    ...parsePackList(item.rcpacktypelist).map(({ code, quantity }) => [code, Number(quantity)]),
  ]);

function sumFigures(items: readonly JobLine[]): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const [name, figure] of items.map(figuresOf).flatMap(Object.entries<number>))
    sums[name] = Number(((sums[name] ?? 0) + figure).toFixed(6));
  return sums;
}

const writeAsOffice = (figure: string): string => (/^\d+(\.\d\d?)?$/.test(figure) ? Number(figure).toFixed(2) : figure);

async function copyFiguresToSecondJob(): Promise<void> {
  const copies = await readItems(SECOND_JOB);
  const rows = (await readItems(FIRST_JOB)).map((item, index) => ({
    ...Object.fromEntries(figureColumns.map((column) => [column, writeAsOffice(String(item[column]))])),
    rcpacktype: item.rcpacktype,
    rcpacktypelist: item.rcpacktypelist,
    tableID: copies[index]!.tableID,
  }));
  await remcost.save(rows, { bypass: true });
}

const createAction = (name: string, workOnItem: ItemWork) => async (dice: Dice) => {
  const index = dice((await readItems(FIRST_JOB)).length);
  for (const jobNumber of [FIRST_JOB, SECOND_JOB]) {
    await setCurrentRemoval(jobNumber);
    await inventoryItems.open();
    const item = (await readItems(jobNumber))[index]!;
    inventoryState.mode = item.rcactuals === 'A' ? 'A' : 'E';
    await workOnItem(item.tableID);
  }
  // The value "25" is divided into 13 and 12, but "25.00" into 12.50 and 12.50.
  const getFigures = name.startsWith('splits') ? sumFigures : (items: readonly JobLine[]) => items.map(figuresOf);
  expect(getFigures(await readItems(SECOND_JOB)), `item ${index + 1}`).toEqual(getFigures(await readItems(FIRST_JOB)));
  await copyFiguresToSecondJob();
  return `${name} (item ${index + 1})`;
};

const actions = Object.fromEntries(
  Object.entries(work).map(([name, workOnItem]) => [name, createAction(name, workOnItem)]),
);

async function begin(MultiplePack: 'Y' | 'N'): Promise<void> {
  vi.restoreAllMocks();
  await openEmptyInventory();
  configureInventory({}, { MultiplePack });
  await removal.save({ rnumber: SECOND_JOB });
  const figures = { rcest: '2', rccubetot: '1', rclbs: '5.25', rclbstotal: '10.5', rcinstotal: '99.5' };
  const packing = { rcpacktype: 'Wrap', rcpackqty: '3', rcpacktypelist: MultiplePack === 'Y' ? 'WRAP,3' : '' };
  for (const rpidnumber of [FIRST_JOB, SECOND_JOB])
    for (const rcactuals of ['E', 'A']) await addItem({ rpidnumber, rcactuals, ...figures, ...packing });
  await copyFiguresToSecondJob();
}

test.each(seeds)(
  'the same taps in the inventory lead to the same figures, whether the office writes 2 or "2.00": seed %i',
  { timeout: 120_000 },
  (seed) => {
    const beginStory = () => begin(seed % 2 ? 'Y' : 'N');
    return runRandomTest({ begin: beginStory, actions: { Kim: actions }, end: async () => {} }, seed, 40);
  },
);
