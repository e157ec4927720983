import { expect, test } from 'vitest';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { recalcMode } from '#records/items/materials/materials';
import { remcost } from '#records/items/remcost';
import { JOB, startWork } from './testDevice';

const device = await startWork(JOB);

const rebuild = () => remcost.checkRecalc('show', recalcMode(), 'true');
const wanted = { rpidnumber: JOB, inid: 'TVBOX', rcautocreate: 'Y' };

test('the materials of an estimate taken here reach the office once, and come back with their prices', async () => {
  await setCurrentRemoval(JOB);
  const before = await device.rows('Remcost', { rpidnumber: JOB });
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  for (let round = 0; round < 2; round++) {
    await rebuild();
    await rebuild();
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  const made = await remcost.get({ rp: JOB, autocreate: 'Y' });
  const stored = await device.rows('Remcost', { rpidnumber: JOB });
  expect(stored.filter(({ rcautocreate }) => rcautocreate === 'Y')).toHaveLength(made.length);
  expect(stored.length).toBeGreaterThan(before.length);
  const [carton] = await device.rows('Remcost', wanted);
  expect(carton?.rcactrate).toBe('14.00');
  expect(made).toContainEqual(expect.objectContaining({ ...wanted, rcid: carton?.rcid, rcprice: carton?.rcprice }));
});

test("those of an inventory that came from the office are the office's own affair", async () => {
  await setCurrentRemoval(JOB);
  await rebuild();
  expect(await device.pending()).toEqual([]);
});

test('cartons that the crew adds to the inventory are charged, and stay when the office has heard of them', async () => {
  const company = 'R10260';
  expect(await device.send({ rpidnumber: company })).toBe(true);
  await setCurrentRemoval(company);
  const [line] = await remcost.get({ rp: company, inid: 'CTN', reminvent: 'Y' });
  await remcost.save({ tableID: line?.tableID, rcest: '86' });
  await rebuild();
  for (let round = 0; round < 2; round++) {
    const [carton] = await remcost.get({ rp: company, inid: 'CTN', autocreate: 'Y' });
    expect([carton?.rcest, Number(carton?.rcprice)]).toEqual(['86', 275.2]);
    expect(await device.send({ rpidnumber: company })).toBe(true);
  }
  expect(await device.rows('Remcost', { rpidnumber: company, inid: 'CTN' })).toMatchObject([{ rcest: '86' }]);
});

test('what was taken out stays when the goods no longer go, and the office hears that none is needed', async () => {
  await setCurrentRemoval(JOB);
  const television = { ctype: 'Furniture', ccode: 'TV', cdesc: 'Television', cpacktypelist: 'TVBOX,,2' };
  const [id] = await remcost.add({ items: [television], estAct: 'E', invent: 'Y' });
  await rebuild();
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  const [carton] = await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' });
  await remcost.save({ tableID: carton?.tableID, rcextra: '7' });
  for (const [change, rcest, price] of [
    [{ rcto: 'Not Going' }, 0, 0],
    [{ rcto: '' }, 2, 28],
    [undefined, 0, 0],
  ] as const) {
    if (change) await remcost.save({ tableID: id as never, ...change });
    else await remcost.del(id as never);
    for (let round = 0; round < 2; round++) {
      await rebuild();
      expect(await device.send({ rpidnumber: JOB })).toBe(true);
    }
    const there = await device.rows('Remcost', wanted);
    expect(there.map((line) => [line.rcextra, Number(line.rcest), Number(line.rcprice)])).toEqual([
      ['7', rcest, price],
    ]);
    expect(await remcost.get({ rp: JOB, inid: 'TVBOX', autocreate: 'Y' })).toMatchObject([{ rcextra: '7' }]);
  }
});
