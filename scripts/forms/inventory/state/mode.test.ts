import { expect, test } from 'vitest';
import { remcost } from '#records/items/remcost';
import { startDay } from '#records/items/remcost.fixture';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { setMode, usualMode } from './mode';

const at = (tableID: number, ddtype: string) =>
  Object.assign(current, {
    removal: { ...current.removal, tableID, rnumber: `R${tableID}` },
    diary: { ...current.diary, ddtype },
  });

test('who packs goes on packing when the app was ended; a survey and a colleague start as usual', async () => {
  await startDay();
  fillCodes([]);
  current.user = { ...current.user, ccode: 'KIM' };
  at(7, 'Uplift');
  setMode('A');
  expect(await usualMode()).toBe('A');
  at(8, 'Uplift');
  expect(await usualMode()).toBe('A');
  at(8, 'Survey');
  expect(await usualMode()).toBe('E');
  at(7, 'Uplift');
  current.user = { ...current.user, ccode: 'LOU' };
  expect(await usualMode()).toBe('E');
});

test('the next day, and on another phone, whoever comes after the packers goes on with their pieces', async () => {
  await startDay();
  fillCodes([]);
  await remcost.save({ rpidnumber: 'R9', rctype: 'Furniture', rcinvent: 'Y', rcactuals: 'A', rcdesc: 'Piano' });
  at(9, 'Delivery');
  expect(await usualMode()).toBe('A');
  at(9, 'Survey');
  expect(await usualMode()).toBe('E');
  at(10, 'Delivery');
  expect(await usualMode()).toBe('E');
  at(9, 'Uplift');
  setMode('E');
  expect(await usualMode()).toBe('E');
});
