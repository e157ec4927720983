import { expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { createQuantityIncrement } from '#records/items/packing/quantityChanges';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import { addInventoryItems, getNewItemDefaults } from '../adding/addLines';
import { nextLabels } from '../adding/numbering';
import { type InventoryItem, type InventoryMode, itemListColumns } from '../state/line';
import { inventoryItems } from '../state/lines';
import { inventoryState } from '../state/screen';
import { inventoryTotals } from '../totals/summary';
import type { Sum } from '../totals/sums';
import { itemActions } from './itemActions';
import { configureInventory, mockKeypad, openEmptyInventory } from './items.fixture';

const FEET = 35.3146667;
const rooms = ['Hall', 'Kitchen', "Child's room", ''];
const dests = ['Store', 'Sea Freight', 'Not Going', ''];
const catalogueEntries = [
  { ccode: 'SOFA', cdesc: 'Sofa', cmeters: '1.20', ckgs: '45', clbs: '99', cpacktypelist: 'WRAP,,0' },
  { ccode: 'LAMP', cdesc: 'Lamp', cmeters: '0.07', ckgs: '2.5', clbs: '5.5', cpacktypelist: 'WRAP,,1,CTN,,2' },
  { ccode: 'BED', cdesc: 'Bed', cmeters: '2', ckgs: '61.3', clbs: '135' },
];

/** The same seed always leads to the same picks. */
function createRandomPicker(seed: number) {
  let state = seed;
  return <T>(choices: readonly T[]): T => {
    state = (state * 48271) % 2147483647;
    return choices[state % choices.length] as T;
  };
}

const sumOf = (rows: InventoryItem[], getValue: (row: InventoryItem) => number | string): number =>
  rows.reduce((sum, row) => sum + Number(getValue(row)), 0);

const readLines = () => remcost.get({ rp: '1234' }, { fields: itemListColumns });

function createActions(pick: ReturnType<typeof createRandomPicker>): Record<string, (id: number) => Promise<unknown>> {
  const withKeypad = (action: (id: number) => Promise<void>, entries: string[]) => (id: number) => {
    mockKeypad(pick(entries));
    return action(id);
  };
  const withForm =
    (action: (id: number) => Promise<unknown>, getEntries: () => Record<string, string>) => (id: number) => {
      fillInNextForm(getEntries());
      return action(id);
    };
  const edit = (id: number) => itemActions.edit([id]);
  const addRandomLine = (id: number) => [...new Set([pick(inventoryItems.list.rows).tableID, id])];
  return {
    oneMore: (id) => inventoryItems.change(id, createQuantityIncrement),
    quantity: withKeypad(itemActions.quantity, ['2', '7', '2.7', '0']),
    volume: withKeypad(itemActions.volume, ['0.125', '3', '41.5', '0']),
    step: itemActions.addVolumeInc,
    copy: withKeypad(itemActions.copy, ['1', '3']),
    split: withKeypad(itemActions.split, ['1', '2', '3', '7']),
    edit: withForm(edit, () => ({ rcest: pick(['1', '4']), rccube: pick(['1.5', '12']), rcroom: pick(rooms) })),
    crate: withForm(itemActions.crating, () => ({ rcdepth: pick(['100', '37']), rcwidth: '50', rcheight: '40' })),
    move: withForm(
      (id) => itemActions.edit(addRandomLine(id)),
      () => ({ rcto: pick(dests), rcroom: pick(rooms) }),
    ),
    void: (id) => itemActions.void(pick([[id], addRandomLine(id)])),
    delete: (id) => itemActions.delete(pick([[id], addRandomLine(id)])),
  };
}

/** `factor` is 1 if the total has the unit in which the lines are stored. */
function expectSum(sum: Sum | undefined, rows: InventoryItem[], factor: number): void {
  expect(sum?.qty ?? 0).toBe(sumOf(rows, ({ rcest }) => rcest));
  expect(sum?.kgs ?? 0).toBeCloseTo(
    sumOf(rows, ({ rckgstotal }) => rckgstotal),
    6,
  );
  // In another unit, the volume of each line is rounded to two decimals, as the user sees it.
  const getShownVolume = ({ rccubetot }: InventoryItem) =>
    factor === 1 ? rccubetot : measures.calcVolume(rccubetot, true);
  expect(sum?.vol ?? 0).toBeCloseTo(sumOf(rows, getShownVolume), 6);
}

async function expectTotals(allLines: InventoryItem[], factor: number): Promise<void> {
  const getLines = (mode: InventoryMode) => allLines.filter((row) => row.rcactuals === mode && !isVoided(row));
  const getMovedLines = (mode: InventoryMode) => getLines(mode).filter(({ rcto }) => rcto !== 'Not Going');
  const shownTotals = inventoryTotals.value;
  expectSum(shownTotals.all, getMovedLines(inventoryState.mode), factor);
  for (const room of rooms) {
    const linesInRoom = getMovedLines(inventoryState.mode).filter(({ rcroom }) => rcroom === room);
    expectSum(
      shownTotals.rooms.find(({ name }) => name === room),
      linesInRoom,
      factor,
    );
  }
  for (const dest of dests) {
    const linesForDest = getLines(inventoryState.mode).filter(({ rcto }) => rcto === dest);
    expectSum(
      shownTotals.dests.find(({ rcto }) => rcto === dest),
      linesForDest,
      factor,
    );
  }
  if (!allLines.length) return;
  const [job] = await removal.getByTid(current.removal.tableID);
  const totals = { qty: Number(job?.rixpackages), vol: Number(job?.rmeters), kgs: Number(job?.rkgs), lbs: 0 };
  // The volume of the job is stored in the office's unit. It is that of the actual items as soon as there are any.
  expectSum(totals, getMovedLines(getMovedLines('A').length ? 'A' : 'E'), 1);
}

/**
 * A small difference is allowed, because the volume of one piece was rounded when it was calculated from the total.
 * Lines without a volume of their own are left out: they are as large as their cartons.
 */
function expectTotalVolumes(allLines: InventoryItem[]): void {
  const linesWithVolume = allLines.filter(({ rccube, rcpacktype }) => Number(rccube) || !rcpacktype.includes('Carton'));
  for (const { rcdesc, rcest, rccube, rccubetot } of linesWithVolume)
    expect(Math.abs(Number(rccubetot) - Number(rcest) * Number(rccube)), rcdesc).toBeLessThan(
      0.005 * Number(rcest) + 0.006,
    );
}

function expectUniqueLabels(allLines: InventoryItem[]): void {
  const actualLines = allLines.filter(({ rcactuals }) => rcactuals === 'A');
  for (const labels of [actualLines.map(({ rcno }) => rcno), actualLines.flatMap(({ rcbarcode }) => rcbarcode || [])]) {
    expect(new Set(labels).size).toBe(labels.length);
  }
}

test.each([
  ['Meters', 'Meters', 1, 11],
  ['Feet', 'Meters', FEET, 12],
  ['Meters', 'Feet', 1 / FEET, 13],
])(
  'after any series of actions, the totals are the sums of the lines (user: %s, office: %s)',
  { timeout: 120_000 },
  async (UserVolume, CF, factor, seed) => {
    await openEmptyInventory();
    const settings = { UserVolume, InventoryUniqueNumber: 'Yes', InventoryUseBarcodes: 'Yes' };
    configureInventory(settings, { CF, CalcWeightFromInventory: 'Y' });
    nextLabels.barcode = '00500';
    const pick = createRandomPicker(seed);
    const actions = createActions(pick);
    for (let step = 0; step < 400; step++) {
      // Begin with the estimate. As soon as there are actual items, the totals of the job no longer include it.
      inventoryState.mode = step < 150 ? 'E' : pick(['E', 'A', 'A']);
      inventoryItems.applyListFilter();
      const before = await readLines();
      const name = inventoryItems.list.rows.length ? pick([...Object.keys(actions), 'add', 'add', 'delete']) : 'add';
      const request = { ...getNewItemDefaults(), room: pick(rooms), dest: pick(dests) };
      if (name === 'add')
        await inventoryItems.write((writer) =>
          addInventoryItems(writer, [{ ctype: 'Furniture', ...pick(catalogueEntries) }], request),
        );
      else await actions[name]?.(pick(inventoryItems.list.rows).tableID);
      const after = await readLines();
      if (name === 'split') {
        expect(sumOf(after, (row) => row.rccubetot)).toBeCloseTo(
          sumOf(before, (row) => row.rccubetot),
          9,
        );
      }
      expectUniqueLabels(after);
      expectTotalVolumes(after.filter((row) => !isVoided(row)));
      await expectTotals(after, factor);
    }
  },
);
