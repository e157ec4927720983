/*
 * Pairs the items of two jobs by their position, and gives each pair the same work. `begin` puts
 * an estimated and an actual item into both jobs. Each function from `createAction` then draws a
 * position, works on that item in one job after the other, compares the figures of the jobs, and
 * only then copies them over. The pairs hold only as long as both jobs have their items in the
 * same order.
 */
import { expect, test, vi } from 'vitest';
import type { JobLine } from '#database/rows';
import { addItem, configureInventory, openEmptyInventory } from '#forms/inventory/items/items.fixture';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { parsePackList } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { removal } from '#records/jobs/removal';
import type { Dice } from '../dice';
import { type ItemWork, itemWork } from './itemWork';
import { runRandomTest, seeds } from './randomTest';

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

const readItems = async (jobNumber: string): Promise<JobLine[]> =>
  (await remcost.get({ rp: jobNumber })).sort((a, b) => a.tableID - b.tableID);

/**
 * Comparing numbers makes "2" and "2.00" equal. Packing materials become further entries, so
 * `WRAP,3` gives `WRAP: 3`.
 */
const figuresOf = (item: JobLine): Record<string, number> =>
  Object.fromEntries([
    ...figureColumns.map((column) => [column, Number(item[column])]),
    ...parsePackList(item.rcpacktypelist).map(({ code, quantity }) => [code, Number(quantity)]),
  ]);

function sumFigures(items: readonly JobLine[]): Record<string, number> {
  const sums: Record<string, number> = {};
  // Rounding removes the traces of binary fractions: 0.1 + 0.2 becomes 0.3 and not
  // 0.30000000000000004.
  for (const [name, figure] of items.map(figuresOf).flatMap(Object.entries<number>))
    sums[name] = Number(((sums[name] ?? 0) + figure).toFixed(6));
  return sums;
}

/**
 * "2" becomes "2.00" and "5.5" becomes "5.50". A figure with three decimals stays as it is,
 * because two could change its value.
 */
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
  // The position is the only thing drawn here, and the work gets no dice, so both jobs see the
  // same taps.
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
  // This must come before the copying, which would hide a difference.
  expect(getFigures(await readItems(SECOND_JOB)), `item ${index + 1}`).toEqual(getFigures(await readItems(FIRST_JOB)));
  // After a split, 12.50 and 12.50 are replaced by 13.00 and 12.00, so the next action starts from
  // equal figures again.
  await copyFiguresToSecondJob();
  return `${name} (item ${index + 1})`;
};

const actions = Object.fromEntries(
  Object.entries(itemWork).map(([name, workOnItem]) => [name, createAction(name, workOnItem)]),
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
    // Odd seeds begin with a packing list and even ones without, so two seeds in a row cover both.
    const beginStory = () => begin(seed % 2 ? 'Y' : 'N');
    return runRandomTest({ begin: beginStory, actions: { Kim: actions }, end: async () => {} }, seed, 40);
  },
);
