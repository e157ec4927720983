import { expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import type { JobLine } from '#database/rows';
import { addInventoryItems, getNewItemDefaults } from '#forms/inventory/adding/addLines';
import { itemActions } from '#forms/inventory/items/itemActions';
import { addItem, configureInventory, mockKeypad, openEmptyInventory } from '#forms/inventory/items/items.fixture';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { PackCounters } from '#forms/inventory/packing/packCounters';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { parsePackList } from '#records/items/packing/packList';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { Dice } from '../simulation';
import { pickRandom, runRandomTest, seeds } from './randomTest';

/*
 * Some offices write the figure 2 as "2.00". The same taps must then lead to the same figures. So everything is done in
 * two jobs. After each action, the second job gets the figures of the first one, as such an office writes them.
 */

const FIRST_JOB = '1234';
const SECOND_JOB = '1235';

const figureColumns =
  'rcest rccube rccubetot rcvoidvol rckgs rckgstotal rclbs rclbstotal rcinstotal rcinsvalue rcpackqty rcprice'.split(
    ' ',
  ) as (keyof JobLine)[];

const writeAsOffice = (figure: string): string =>
  figure && Number(figure) === Number(Number(figure).toFixed(2)) ? Number(figure).toFixed(2) : figure;

const readItems = async (jobNumber: string): Promise<JobLine[]> =>
  (await remcost.get({ rp: jobNumber })).sort((a, b) => a.tableID - b.tableID);

const figuresOf = (item: JobLine): [name: string, figure: number][] => [
  ...figureColumns.map((column): [string, number] => [column, Number(item[column])]),
  ...parsePackList(item.rcpacktypelist).map(({ code, quantity }): [string, number] => [code, Number(quantity)]),
];

function sumFigures(items: readonly JobLine[]): Map<string, number> {
  const sums = new Map<string, number>();
  for (const [name, figure] of items.flatMap(figuresOf)) sums.set(name, (sums.get(name) ?? 0) + figure);
  return new Map([...sums].map(([name, sum]) => [name, Number(sum.toFixed(6))]));
}

type ItemWork = (id: number) => Promise<unknown>;
/** Decides what the user does with an item. */
type Choice = (dice: Dice) => [description: string, work: ItemWork];

const withEntry =
  <T>(entries: readonly T[], work: (id: number, entry: T) => Promise<unknown>): Choice =>
  (dice) => {
    const entry = pickRandom(dice, entries)!;
    return [JSON.stringify(entry), (id) => work(id, entry)];
  };

const withKeypad = (entries: readonly string[], action: ItemWork) =>
  withEntry(entries, (id, entry) => {
    mockKeypad(entry);
    return action(id);
  });

const catalogueEntries = [
  { cdesc: 'Sofa', cmeters: '1.20', ckgs: '45', clbs: '99', ccost: '99.50', cpacktypelist: 'WRAP,,0' },
  { cdesc: 'Lamp', cmeters: '0.07', ckgs: '2.5', clbs: '5.5', ccost: '25', cpacktypelist: 'CTN,,2' },
];

const formEntries: Record<string, string>[] = [
  { rcdesc: 'Thing' },
  { rcest: '2' },
  { rccube: '0.5' },
  { rcest: '4', rccube: '0.25' },
  { rcinstotal: '120' },
  { rcdepth: '100', rcwidth: '50', rcheight: '40' },
];

const choices: Record<string, Choice> = {
  add: withEntry(catalogueEntries, (_, entry) =>
    inventoryItems.write((writer) => addInventoryItems(writer, [entry], getNewItemDefaults())),
  ),
  count: () => ['one more', (id) => inventoryItems.change(id, createQuantityIncrement)],
  quantity: withKeypad(['1', '2', '5'], itemActions.quantity),
  volume: withKeypad(['0.1', '0.3', '2'], itemActions.volume),
  enlarge: () => ['by a step', itemActions.addVolumeInc],
  edit: withEntry(formEntries, (id, entry) => {
    fillInNextForm(entry);
    return itemActions.edit([id]);
  }),
  pack: withEntry(['WRAP', 'CTN', 'CRT'], async (id, material) => {
    const item = (await inventoryItems.read(id))!;
    const counters = new PackCounters();
    counters.load(item, item.rccubetot);
    counters.incPacking(material);
    await savePacking([id], item, counters.packing);
  }),
  copy: withKeypad(['1', '2'], itemActions.copy),
  split: withKeypad(['2', '3'], itemActions.split),
  void: () => ['or restore', (id) => itemActions.void([id])],
};

async function openJob(rnumber: string): Promise<void> {
  const [job] = await removal.get([{ name: 'rnumber', op: 'eq', val: rnumber }]);
  current.removal = { ...current.removal, tableID: job!.tableID, rnumber };
  await inventoryItems.open();
}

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

const createAction = (name: string, choose: Choice) => async (dice: Dice) => {
  const index = dice((await readItems(FIRST_JOB)).length);
  const [entry, work] = choose(dice);
  const description = `${name} ${entry} (item ${index + 1})`;
  for (const jobNumber of [FIRST_JOB, SECOND_JOB]) {
    await openJob(jobNumber);
    const item = (await readItems(jobNumber))[index]!;
    inventoryState.mode = item.rcactuals === 'A' ? 'A' : 'E';
    await work(item.tableID);
  }
  // "25" is divided into 13 and 12, but "25.00" into 12.50 and 12.50.
  const getFigures = name === 'split' ? sumFigures : (items: readonly JobLine[]) => items.map(figuresOf);
  expect(getFigures(await readItems(SECOND_JOB)), description).toEqual(getFigures(await readItems(FIRST_JOB)));
  await copyFiguresToSecondJob();
  return description;
};

const actions = Object.fromEntries(Object.entries(choices).map(([name, choose]) => [name, createAction(name, choose)]));

async function begin(isOneMaterialOnly: boolean): Promise<void> {
  vi.restoreAllMocks();
  await openEmptyInventory();
  configureInventory({}, { MultiplePack: isOneMaterialOnly ? 'N' : 'Y' });
  await removal.save({ rnumber: SECOND_JOB });
  const figures = { rcest: '2', rccubetot: '1', rclbs: '5.25', rclbstotal: '10.5', rcinstotal: '99.5' };
  const packing = { rcpacktype: 'Wrap', rcpackqty: '3', rcpacktypelist: isOneMaterialOnly ? '' : 'WRAP,3' };
  for (const rpidnumber of [FIRST_JOB, SECOND_JOB])
    for (const rcactuals of ['E', 'A']) await addItem({ rpidnumber, rcactuals, ...figures, ...packing });
  await copyFiguresToSecondJob();
}

test.each(seeds)(
  'the same taps in the inventory lead to the same figures, whether the office writes 2 or "2.00": seed %i',
  { timeout: 120_000 },
  (seed) => {
    const isOneMaterialOnly = seed % 2 === 0;
    const randomTest = { begin: () => begin(isOneMaterialOnly), actions: { Kim: actions }, end: async () => {} };
    return runRandomTest(randomTest, seed, 40);
  },
);
