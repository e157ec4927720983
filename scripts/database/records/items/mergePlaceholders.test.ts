import { expect, test } from 'vitest';
import type { Remcost } from '#database/rows';
import { mergePlaceholders } from './mergePlaceholders';
import { UNKNOWN_ITEM } from './placeholders';
import { remcost } from './remcost';
import { prepareTestDevice } from './remcost.fixture';

const line = (rcdesc: string, more: Partial<Remcost>) => ({
  rpidnumber: '1234',
  rctype: 'Furniture',
  rcinvent: 'Y',
  rcactuals: 'A',
  rcdesc,
  ...more,
});

test.each<[string, Partial<Remcost>, Partial<Remcost>[], string]>([
  ['the number of a piece without a barcode', { rcbarcode: '39' }, [{ rcno: '39' }], 'Y'],
  ['the barcode of a piece without a number', { rcno: '39' }, [{ rcbarcode: '39' }], 'Y'],
  ['a barcode in other letters', { rcbarcode: 'ab77' }, [{ rcbarcode: 'AB77', rcno: '1' }], 'Y'],
  ['a barcode behind the number of the job', { rcbarcode: '39' }, [{ rcbarcode: '1234-39', rcno: '1' }], 'Y'],
  ['a barcode rather than a number', { rcbarcode: '39' }, [{ rcbarcode: '39', rcno: '1' }, { rcno: '39' }], 'Y,'],
  ['the running number of a piece with another barcode', { rcbarcode: '39' }, [{ rcno: '39', rcbarcode: '5' }], ',Y'],
  ['a number that two pieces have', { rcbarcode: '39' }, [{ rcno: '39' }, { rcno: '39', rcto: 'Sea' }], ',,Y'],
])('a scanned label is %s', async (_, scanned, pieces, notes) => {
  await prepareTestDevice();
  await remcost.save([
    ...pieces.map((piece) => line('Bicycle', piece)),
    line(UNKNOWN_ITEM, { ...scanned, rcitemcomment: 'Y' }),
  ]);
  await mergePlaceholders(['1234']);
  const left = await remcost.get({ rp: '1234', noSort: true });
  expect(left.map(({ rcitemcomment }) => rcitemcomment).join()).toBe(notes);
});

test.each([
  ['', ''],
  ['Loading,Delivery', ''],
  ['', 'Loading,Delivery'],
  ['Delivery,Loading', 'Loading,Delivery'],
])('of a piece under the checks "%s", and an unknown label under "%s", all comments stay', async (known, scanned) => {
  await prepareTestDevice();
  const place = known.startsWith('Delivery') ? 1 : 2;
  await remcost.save([
    line('Bicycle', { rcno: '39', rcmarktypeall: known, [`rcmarkcomment${place}`]: 'Heavy' }),
    line(UNKNOWN_ITEM, { rcno: '39', rcmarktypeall: scanned, rcmarkcomment2: 'Loose leg' }),
  ]);
  await mergePlaceholders(['1234']);
  expect(await remcost.get({ rp: '1234' })).toMatchObject([{ [`rcmarkcomment${place}`]: 'Heavy\nLoose leg' }]);
});
