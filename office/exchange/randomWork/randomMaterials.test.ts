import { expect, vi } from 'vitest';
import type { Remcost } from '#database/rows';
import { savePacking } from '#forms/inventory/packing/itemMaterials';
import { lines as goods } from '#forms/inventory/state/lines';
import { addMaterials } from '#forms/materials/addMaterials';
import * as materialPicker from '#forms/materials/materialPicker';
import { editValues, loadMaterials, materialLines, materials } from '#forms/materials/materialsList';
import { code } from '#records/codes/code';
import { checkRecalc, recalcMode } from '#records/items/materials/materials';
import type { QuantityColumn } from '#records/items/materials/quantities';
import { formatPacking, packsOf } from '#records/items/packing/packList';
import { remcost } from '#records/items/remcost';
import { current } from '#session/current';
import type { Dice } from '../simulation';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, hasNoPendingChanges, pickRandom, SMALL_JOB, testRandomWork } from './randomWork';

type Count = Record<'rcest' | 'rcact', number>;

/** What was counted: of a material that follows from the goods by its code, of another by the mark of its line. */
const told = new Map<string, Count>();
const rates = new Map<string, number>();

const nameOf = ({ rcautocreate, rcunique, inid }: Partial<Remcost>) => (rcautocreate === 'Y' ? inid : rcunique)!;

const textOf = ({ rcest, rcact }: Count, price: number) => `${rcest} planned, ${rcact} used: ${price.toFixed(2)}`;

function tell(name: string, column: keyof Count, more: number): void {
  const count = told.get(name) ?? { rcest: 0, rcact: 0 };
  told.set(name, { ...count, [column]: count[column] + more });
}

async function openMaterials(): Promise<void> {
  Object.assign(materials, { job: SMALL_JOB, diaryEntries: [] });
  await checkRecalc('show', recalcMode(), 'true');
  await loadMaterials();
}

/** Goods that need so many of a material, or are such cartons, as the survey or the crew notes them. */
const pack = (estAct: 'E' | 'A') => async (dice: Dice) => {
  const [inid, count] = [pickRandom(dice, ['TVBOX', 'MATT'])!, 1 + dice(3)];
  const packing = { cpacktypelist: `${inid},,${count}`, rcpacktypelist: `${inid},${count}` };
  const loose = { ctype: 'Packing', ccode: inid, cprice: String(rates.get(inid)), qty: String(count) };
  const piece = dice(2) ? loose : { ctype: 'Furniture', cdesc: 'Piece', ...packing };
  await remcost.add({ items: [piece], estAct, invent: 'Y' });
  await openMaterials();
  tell(inid, estAct === 'E' ? 'rcest' : 'rcact', count);
  return `${estAct === 'E' ? 'plans' : 'packs with'} ${count} ${inid}`;
};

testRandomWork('materials', {
  async begin() {
    told.clear();
    for (const { ctype, ccode, cprice } of await device.officeRows('Code'))
      if (ctype === 'Packing') rates.set(ccode!, Number(cprice));
    const surveyed = { rpidnumber: SMALL_JOB, rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'E', rcest: '1' };
    for (const [place, rcdesc] of ['JS', 'KB'].entries())
      await device.editOfficeRows('Reminvent', { ...surveyed, riid: String(90001 + place), rcdesc });
  },
  crew: {
    plan: pack('E'),
    pack: pack('A'),
    /** Each has a piece of the survey to pack. */
    async repack(dice) {
      await goods.open();
      const { tableID } = goods.all().find(({ rcdesc }) => rcdesc === current.sync.username)!;
      const [before, count] = [(await goods.read(tableID))!, 1 + dice(3)];
      const boxes = Number(packsOf(before)[0]?.quantity ?? 0) + count;
      await savePacking([tableID], before, formatPacking([{ code: 'TVBOX', quantity: String(boxes) }]));
      await openMaterials();
      tell('TVBOX', 'rcest', count);
      return `packs a piece of the survey into ${count} more TVBOX`;
    },
    async add(dice) {
      await openMaterials();
      const [material] = await code.get({ type: 'Packing', code: pickRandom(dice, ['TAPE', 'MATT']) });
      const before = new Set(materialLines.rows.map(({ tableID }) => tableID));
      vi.spyOn(materialPicker, 'pickMaterials').mockResolvedValueOnce([material!]);
      await addMaterials();
      const added = materialLines.rows.find(({ tableID }) => !before.has(tableID))!;
      tell((await remcost.getByTid(added.tableID))[0]!.rcunique, 'rcest', 1);
      return `adds ${material!.cdesc}`;
    },
    async tap(dice) {
      await openMaterials();
      const line = pickRandom(dice, materialLines.rows);
      if (!line) return undefined;
      const { tableID, rcdesc, rcautocreate } = line;
      // What goods need is counted from them.
      const counted: QuantityColumn[] = rcautocreate === 'Y' ? [] : ['rcest', 'rcact', 'rcact', 'rcout'];
      const [column, taps] = [pickRandom(dice, ['rcextra', 'rcunits', ...counted] as const)!, 1 + dice(3)];
      for (let tap = 0; tap < taps; tap++)
        await editValues(materialLines.rows.find((row) => row.tableID === tableID)!, column);
      const [stored] = await remcost.getByTid(tableID);
      if (column === 'rcest' || column === 'rcact') tell(nameOf(stored!), column, taps);
      return `taps ${column} of ${rcdesc} ${taps} times`;
    },
  },
  office: {
    async correct(dice) {
      const added = (await device.officeRows('Remcost', { rpidnumber: SMALL_JOB, rctype: 'Packing' })).filter(
        ({ rcautocreate, rcactrate }) => rcautocreate !== 'Y' && Number(rcactrate),
      );
      const line = pickRandom(dice, added);
      if (!line || !(await hasNoPendingChanges())) return undefined;
      const rcest = String(Number(line.rcest) + 1);
      const rcprice = (Number(line.rcactrate) * (Number(line.rcact) || Number(rcest))).toFixed(2);
      await device.editOfficeRows('Remcost', { rcid: line.rcid!, rcest, rcprice });
      tell(nameOf(line), 'rcest', 1);
      return `corrects ${line.rcdesc} to ${rcest} planned`;
    },
  },
  async end() {
    const there = await device.officeRows('Remcost', { rpidnumber: SMALL_JOB, rctype: 'Packing' });
    const figures = there.map((row) => [
      nameOf(row),
      textOf({ rcest: Number(row.rcest ?? 0), rcact: Number(row.rcact ?? 0) }, Number(row.rcprice)),
    ]);
    const rateOf = (name: string) =>
      rates.get(name) ?? rates.get(there.find(({ rcunique }) => rcunique === name)?.inid ?? '') ?? 0;
    const expected = [...told].map(([name, count]) => [
      name,
      textOf(count, rateOf(name) * (count.rcact || count.rcest)),
    ]);
    expect(figures.sort()).toEqual(expected.sort());
    await expectPhonesMatchOffice('Remcost', 'rcid', 'inid rcdesc rcest rcextra rcout rcact rcunits rcprice rcactrate');
  },
});
