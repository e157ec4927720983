/*
 * Keeps a tally beside the app and compares the two at the end. Each action that changes a planned
 * or used quantity adds the same count to `expectedQuantities`, under the name that `nameOf` gives
 * to the line. `testRandomWork` calls `begin` before the phones receive the job, mixes the actions
 * of `crew` and `office` at random, and calls `end` when both phones have synchronised. Prices
 * aren't tallied: `end` works them out from `priceByCode` and the quantities.
 */
import { expect, vi } from 'vitest';
import type { JobLine } from '#database/rows';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { inventoryItems } from '#forms/inventory/state/lines';
import { addMaterials } from '#forms/materials/addMaterials';
import * as materialPicker from '#forms/materials/materialPicker';
import { editValues, materialLines } from '#forms/materials/materialsList';
import { code } from '#records/codes/code';
import type { QuantityColumn } from '#records/items/materials/quantities';
import { formatPacking, packsOf } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import { type Dice, pickRandom } from '../dice';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, testRandomWork } from './randomWork';
import { openMaterials, SMALL_JOB } from './smallJob';

/*
 * Two colleagues add items that need packing materials, and count materials in the job's list. Both must add up, and
 * the price must follow the quantity.
 */

/** The estimated and the used quantity of a material. */
type Quantities = Record<'rcest' | 'rcact', number>;

/** By the names that `nameOf` returns. */
const expectedQuantities = new Map<string, Quantities>();
const priceByCode = new Map<string, number>();

/**
 * The app calculates one line for each code from the items (`rcautocreate`). Lines that users have added are told apart
 * by their client IDs.
 */
const nameOf = ({ rcautocreate, rcunique, inid }: Partial<JobLine>) => (rcautocreate === 'Y' ? inid : rcunique)!;

const describeQuantities = ({ rcest, rcact }: Quantities, price: number) =>
  `${rcest} planned, ${rcact} used: ${price.toFixed(2)}`;

/**
 * A new name starts at 0 for both quantities. With 2 planned and 0 used, adding 3 to `rcact` gives
 * 2 planned and 3 used.
 */
function addToExpected(name: string, column: keyof Quantities, count: number): void {
  const quantities = expectedQuantities.get(name) ?? { rcest: 0, rcact: 0 };
  expectedQuantities.set(name, { ...quantities, [column]: quantities[column] + count });
}

/** Adds either an item that needs up to three pieces of a packing material, or up to three packed cartons. */
const createPackAction = (estAct: 'E' | 'A') => async (dice: Dice) => {
  const materialCode = pickRandom(dice, ['TVBOX', 'MATT'])!;
  const count = 1 + dice(3);
  const packing = { cpacktypelist: `${materialCode},,${count}`, rcpacktypelist: `${materialCode},${count}` };
  const price = String(priceByCode.get(materialCode));
  const cartons = { ctype: 'Packing', ccode: materialCode, cprice: price, qty: String(count) };
  // Both kinds count towards the same line, because the name noted below is the material's code
  // either way.
  const item = dice(2) ? cartons : { ctype: 'Furniture', cdesc: 'Piece', ...packing };
  await remcost.add({ items: [item], estAct, invent: 'Y' });
  await openMaterials();
  addToExpected(materialCode, estAct === 'E' ? 'rcest' : 'rcact', count);
  return `${estAct === 'E' ? 'plans' : 'packs with'} ${count} ${materialCode}`;
};

testRandomWork('materials', {
  async begin() {
    // A failed run is repeated with fewer actions, so what the previous run noted must go first.
    expectedQuantities.clear();
    for (const { ctype, ccode, cprice } of await device.officeRows('Code'))
      if (ctype === 'Packing') priceByCode.set(ccode!, Number(cprice));
    // Each colleague changes the packing of their own item.
    const surveyedItem = { rpidnumber: SMALL_JOB, rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'E', rcest: '1' };
    // `changePacking` finds the item by the user name in `rcdesc`, so these must be the names of
    // the crew. JS gets the item 90001, and KB 90002.
    for (const [index, rcdesc] of ['JS', 'KB'].entries())
      await device.editOfficeRows('Reminvent', { ...surveyedItem, riid: String(90001 + index), rcdesc });
  },
  crew: {
    plan: createPackAction('E'),
    pack: createPackAction('A'),
    async changePacking(dice) {
      await inventoryItems.open();
      const { tableID } = inventoryItems.all().find(({ rcdesc }) => rcdesc === current.sync.username)!;
      const itemBefore = (await inventoryItems.read(tableID))!;
      const count = 1 + dice(3);
      // `savePacking` gets the new total, but only the increase is noted. An item with 2 boxes and
      // a count of 3 is saved with 5, and 3 are added to the planned quantity. An item without
      // packing starts at 0.
      const boxes = Number(packsOf(itemBefore)[0]?.quantity ?? 0) + count;
      await savePacking([tableID], itemBefore, formatPacking([{ code: 'TVBOX', quantity: String(boxes) }]));
      await openMaterials();
      addToExpected('TVBOX', 'rcest', count);
      return `packs an item of the survey into ${count} more TVBOX`;
    },
    async addMaterial(dice) {
      await openMaterials();
      const [material] = await code.get({ type: 'Packing', code: pickRandom(dice, ['TAPE', 'MATT']) });
      // The list may already have a line for the same material, so the new one is recognised by an
      // ID that wasn't there before.
      const idsBefore = new Set(materialLines.rows.map(({ tableID }) => tableID));
      vi.spyOn(materialPicker, 'pickMaterials').mockResolvedValueOnce([material!]);
      await addMaterials();
      const addedLine = materialLines.rows.find(({ tableID }) => !idsBefore.has(tableID))!;
      addToExpected((await remcost.getByTid(addedLine.tableID))[0]!.rcunique, 'rcest', 1);
      return `adds ${material!.cdesc}`;
    },
    async countMaterial(dice) {
      await openMaterials();
      const line = pickRandom(dice, materialLines.rows);
      if (!line) return undefined;
      const { tableID, rcdesc, rcautocreate } = line;
      // What the items need is calculated from them, so only extra and returned pieces are counted.
      const otherColumns: QuantityColumn[] = rcautocreate === 'Y' ? [] : ['rcest', 'rcact', 'rcact', 'rcout'];
      // A calculated line only offers `rcextra` and `rcunits`. For an added one, `rcact` has two
      // of the six entries, so it is drawn more often than the others.
      const column = pickRandom(dice, ['rcextra', 'rcunits', ...otherColumns] as const)!;
      const taps = 1 + dice(3);
      // The row is looked up again for each tap, so that a tap starts from what the list holds
      // after the one before.
      for (let tap = 0; tap < taps; tap++)
        await editValues(materialLines.rows.find((row) => row.tableID === tableID)!, column);
      const [stored] = await remcost.getByTid(tableID);
      if (column === 'rcest' || column === 'rcact') addToExpected(nameOf(stored!), column, taps);
      return `taps ${column} of ${rcdesc} ${taps} times`;
    },
  },
  office: {
    async correctQuantity(dice) {
      const officeLines = await device.officeRows('Remcost', { rpidnumber: SMALL_JOB, rctype: 'Packing' });
      const addedLines = officeLines.filter(({ rcautocreate, rcactrate }) => rcautocreate !== 'Y' && Number(rcactrate));
      const line = pickRandom(dice, addedLines);
      if (!line || !(await hasNoPendingChanges())) return undefined;
      const rcest = String(Number(line.rcest) + 1);
      // Used pieces decide the price, and the new estimate only counts if there are none. At a
      // rate of 1.50, a change from 2 to 3 planned gives 4.50, but 6.00 if 4 were used.
      const rcprice = (Number(line.rcactrate) * (Number(line.rcact) || Number(rcest))).toFixed(2);
      await device.editOfficeRows('Remcost', { rcid: line.rcid!, rcest, rcprice });
      addToExpected(nameOf(line), 'rcest', 1);
      return `corrects ${line.rcdesc} to ${rcest} planned`;
    },
  },
  async end() {
    const officeLines = await device.officeRows('Remcost', { rpidnumber: SMALL_JOB, rctype: 'Packing' });
    const storedTexts = officeLines.map((line) => [
      nameOf(line),
      describeQuantities({ rcest: Number(line.rcest ?? 0), rcact: Number(line.rcact ?? 0) }, Number(line.rcprice)),
    ]);
    // The name of a calculated line is the code itself. The client ID of an added line isn't in
    // `priceByCode`, so its code is taken from the office's row.
    const priceOf = (name: string) =>
      priceByCode.get(name) ?? priceByCode.get(officeLines.find(({ rcunique }) => rcunique === name)?.inid ?? '') ?? 0;
    // The customer pays what was used or, if nothing was used yet, what is estimated.
    const expectedTexts = [...expectedQuantities].map(([name, quantities]) => [
      name,
      describeQuantities(quantities, priceOf(name) * (quantities.rcact || quantities.rcest)),
    ]);
    // Sorting makes the order of the rows irrelevant. Since the whole lists are compared, a line
    // too many fails just as a missing one does.
    expect(storedTexts.sort()).toEqual(expectedTexts.sort());
    await expectPhonesMatchOffice('Remcost', 'rcid', 'inid rcdesc rcest rcextra rcout rcact rcunits rcprice rcactrate');
  },
});
