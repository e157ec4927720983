import { expect, test } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { createIncrement } from '#records/items/packing/figures';
import { remcost } from '#records/items/remcost';
import { isVoided } from '#records/items/voided';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import { addLines, getNewLineDefaults } from '../adding/addLines';
import { nextLabels } from '../adding/numbering';
import { type InventoryMode, type Line, lineColumns } from '../state/line';
import { lines } from '../state/lines';
import { inventoryState } from '../state/screen';
import { summary } from '../totals/summary';
import type { Sum } from '../totals/sums';
import { itemActions } from './itemActions';
import { configureInventory, mockKeypad, openEmptyInventory } from './items.fixture';

const FEET = 35.3146667;
const rooms = ['Hall', 'Kitchen', "Child's room", ''];
const dests = ['Store', 'Sea Freight', 'Not Going', ''];
const catalogue = [
  { ccode: 'SOFA', cdesc: 'Sofa', cmeters: '1.20', ckgs: '45', clbs: '99', cpacktypelist: 'WRAP,,0' },
  { ccode: 'LAMP', cdesc: 'Lamp', cmeters: '0.07', ckgs: '2.5', clbs: '5.5', cpacktypelist: 'WRAP,,1,CTN,,2' },
  { ccode: 'BED', cdesc: 'Bed', cmeters: '2', ckgs: '61.3', clbs: '135' },
];

/** The same seed plays the same run. */
function dice(seed: number) {
  let state = seed;
  return <T>(choices: readonly T[]): T => {
    state = (state * 48271) % 2147483647;
    return choices[state % choices.length] as T;
  };
}

const sumOf = (rows: Line[], figure: (row: Line) => number | string): number =>
  rows.reduce((sum, row) => sum + Number(figure(row)), 0);

const stored = () => remcost.get({ rp: '1234' }, { fields: lineColumns });

function movesBy(pick: ReturnType<typeof dice>): Record<string, (id: number) => Promise<unknown>> {
  const byKeys = (action: (id: number) => Promise<void>, entries: string[]) => (id: number) => {
    mockKeypad(pick(entries));
    return action(id);
  };
  const byForm = (action: (id: number) => Promise<unknown>, typed: () => Record<string, string>) => (id: number) => {
    fillInNextForm(typed());
    return action(id);
  };
  const edit = (id: number) => itemActions.edit([id]);
  const withOther = (id: number) => [...new Set([pick(lines.list.rows).tableID, id])];
  return {
    oneMore: (id) => lines.change(id, createIncrement),
    quantity: byKeys(itemActions.quantity, ['2', '7', '2.7', '0']),
    volume: byKeys(itemActions.volume, ['0.125', '3', '41.5', '0']),
    step: itemActions.addVolumeInc,
    copy: byKeys(itemActions.copy, ['1', '3']),
    split: byKeys(itemActions.split, ['1', '2', '3', '7']),
    edit: byForm(edit, () => ({ rcest: pick(['1', '4']), rccube: pick(['1.5', '12']), rcroom: pick(rooms) })),
    crate: byForm(itemActions.crating, () => ({ rcdepth: pick(['100', '37']), rcwidth: '50', rcheight: '40' })),
    move: byForm(
      (id) => itemActions.edit(withOther(id)),
      () => ({ rcto: pick(dests), rcroom: pick(rooms) }),
    ),
    void: (id) => itemActions.void(pick([[id], withOther(id)])),
    delete: (id) => itemActions.delete(pick([[id], withOther(id)])),
  };
}

function expectSum(sum: Sum | undefined, rows: Line[], factor: number): void {
  expect(sum?.qty ?? 0).toBe(sumOf(rows, ({ rcest }) => rcest));
  expect(sum?.kgs ?? 0).toBeCloseTo(
    sumOf(rows, ({ rckgstotal }) => rckgstotal),
    6,
  );
  // In another unit a line counts as it is shown, to the hundredth.
  const shown = ({ rccubetot }: Line) => (factor === 1 ? rccubetot : measures.calcVolume(rccubetot, true));
  expect(sum?.vol ?? 0).toBeCloseTo(sumOf(rows, shown), 6);
}

async function expectFigures(all: Line[], factor: number): Promise<void> {
  const ofMode = (mode: InventoryMode) => all.filter((row) => row.rcactuals === mode && !isVoided(row));
  const going = (mode: InventoryMode) => ofMode(mode).filter(({ rcto }) => rcto !== 'Not Going');
  const shown = summary.value;
  expectSum(shown.all, going(inventoryState.mode), factor);
  for (const room of rooms) {
    const inRoom = going(inventoryState.mode).filter(({ rcroom }) => rcroom === room);
    expectSum(
      shown.rooms.find(({ name }) => name === room),
      inRoom,
      factor,
    );
  }
  for (const dest of dests) {
    const bound = ofMode(inventoryState.mode).filter(({ rcto }) => rcto === dest);
    expectSum(
      shown.dests.find(({ rcto }) => rcto === dest),
      bound,
      factor,
    );
  }
  if (!all.length) return;
  const [job] = await removal.getByTid(current.removal.tableID);
  const totals = { qty: Number(job?.rixpackages), vol: Number(job?.rmeters), kgs: Number(job?.rkgs), lbs: 0 };
  // The job's volume is in the company's unit.
  expectSum(totals, going(going('A').length ? 'A' : 'E'), 1);
}

/**
 * To the hundredth that a piece's volume may lack where it was divided. Without one, a line is as large as its cartons.
 */
function expectProducts(all: Line[]): void {
  const sized = all.filter(({ rccube, rcpacktype }) => Number(rccube) || !rcpacktype.includes('Carton'));
  for (const { rcdesc, rcest, rccube, rccubetot } of sized)
    expect(Math.abs(Number(rccubetot) - Number(rcest) * Number(rccube)), rcdesc).toBeLessThan(
      0.005 * Number(rcest) + 0.006,
    );
}

function expectOwnLabels(all: Line[]): void {
  const actual = all.filter(({ rcactuals }) => rcactuals === 'A');
  for (const labels of [actual.map(({ rcno }) => rcno), actual.flatMap(({ rcbarcode }) => rcbarcode || [])]) {
    expect(new Set(labels).size).toBe(labels.length);
  }
}

test.each([
  ['Meters', 'Meters', 1, 11],
  ['Feet', 'Meters', FEET, 12],
  ['Meters', 'Feet', 1 / FEET, 13],
])(
  'whatever is done in %s, for an office in %s, the figures are the sums of the lines',
  { timeout: 120_000 },
  async (UserVolume, CF, factor, seed) => {
    await openEmptyInventory();
    const settings = { UserVolume, InventoryUniqueNumber: 'Yes', InventoryUseBarcodes: 'Yes' };
    configureInventory(settings, { CF, CalcWeightFromInventory: 'Y' });
    nextLabels.rcbarcode = '00500';
    const pick = dice(seed);
    const moves = movesBy(pick);
    for (let step = 0; step < 400; step++) {
      // A survey first: once there are actual goods, the job's totals no longer tell of the estimate.
      inventoryState.mode = step < 150 ? 'E' : pick(['E', 'A', 'A']);
      lines.refilter();
      const before = await stored();
      const name = lines.list.rows.length ? pick([...Object.keys(moves), 'add', 'add', 'delete']) : 'add';
      const request = { ...getNewLineDefaults(), room: pick(rooms), dest: pick(dests) };
      if (name === 'add')
        await lines.write((writer) => addLines(writer, [{ ctype: 'Furniture', ...pick(catalogue) }], request));
      else await moves[name]?.(pick(lines.list.rows).tableID);
      const after = await stored();
      if (name === 'split') {
        expect(sumOf(after, (row) => row.rccubetot)).toBeCloseTo(
          sumOf(before, (row) => row.rccubetot),
          9,
        );
      }
      expectOwnLabels(after);
      expectProducts(after.filter((row) => !isVoided(row)));
      await expectFigures(after, factor);
    }
  },
);
