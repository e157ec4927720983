import { beforeEach, expect, test } from 'vitest';
import type { Remcost } from '#database/rows';
import { createIncrement, createQuantityChange, createVolumeChange } from '#records/items/packing/figures';
import { addMissingCrates } from '#records/items/packing/packList';
import { repackEdited } from '#records/items/packing/repack';
import { configureInventory } from '../items/items.fixture';
import { PackCounters } from './packCounters';

const unpacked = { rcpacktype: '', rcpacktypelist: '', rcpackqty: '' };

const line = (more: Partial<Remcost> = {}) =>
  ({
    rcactuals: 'E',
    rcest: '2',
    rccube: '0.50',
    rccubetot: '1.00',
    rcinstotal: '200',
    rclbs: '0.1',
    rckgs: '4',
    rcpacktypelist: 'WRAP,3,CTN,3,CRT,1',
    rcpacktype: 'Wrap (3), Carton (3), Crate (1)',
    rcpackqty: '',
    ...more,
  }) as Remcost;

beforeEach(() => configureInventory());

test('another quantity takes materials, insurance and weights along, and the cartons give the volume', () => {
  expect(createQuantityChange(line(), '3.7')).toEqual({
    rcest: '3',
    rcinstotal: '300',
    rclbstotal: '0.3',
    rckgstotal: '12',
    rccube: '0.17',
    rccubetot: '0.50',
    rcpacktypelist: 'WRAP,4.50,CTN,5,CRT,1.50',
    rcpacktype: 'Wrap (4.50), Carton (5), Crate (1.50)',
  });
});

test('from a form, a piece is as large as the whole cartons that fall to it', () => {
  const three = { rcpacktypelist: 'WRAP,4.50,CTN,5,CRT,1.50', rccube: '0.10', rccubetot: '0.30' };
  expect(repackEdited({ rcest: '3', rccubetot: '1.50' }, line())).toMatchObject(three);
  expect(createIncrement(line())).toMatchObject({ ...three, rcinstotal: '300' });
});

test.each([
  ['0.80', {}, { rcpacktypelist: 'WRAP,4.80,CTN,3,CRT,1', rccube: '0.15', rccubetot: '0.30' }],
  ['0.5', { rcpacktypelist: 'WRAP,3,TAPE' }, { rcpacktypelist: 'WRAP,3.00', rccube: '0.50', rccubetot: '1.00' }],
  ['0.80', { rcpacktypelist: 'WRAP,3', rccube: '0' }, { rcpacktypelist: 'WRAP,3', rccubetot: '1.60' }],
  ['-1', unpacked, { rccube: '0', rccubetot: '0.00' }],
  // The office has struck it from its list.
  ['0.80', { rcpacktypelist: 'CHEST,3' }, { rcpacktype: 'CHEST (4.80)' }],
])('a volume of %s on %o', (volume, before, after) => {
  expect(createVolumeChange(line(before), volume)).toMatchObject(after);
});

test('a volume that is confirmed in feet as it was shown stays to the digit', () => {
  configureInventory({ UserVolume: 'Feet' });
  expect(createVolumeChange(line(unpacked), '17.66').rccube).toBe('0.50');
});

test.each([
  ['CTN,6', '0.50', '1.50'],
  ['CTN,3', '0.10', '0.30'],
])('an office may keep the own volume of a piece in several cartons: %s', (rcpacktypelist, rccube, rccubetot) => {
  configureInventory({}, { DontUsePackVolIfWrapOrMoreCarton: 'Y' });
  expect(repackEdited({}, line({ rcest: '3', rcpacktypelist }))).toEqual({ rccube, rccubetot });
});

test('with one material an item, its quantity follows, but a crate stays one however large', () => {
  configureInventory({}, { MultiplePack: 'N' });
  const inOne = (rcpacktype: string) => line({ rcpacktype, rcpacktypelist: '', rcpackqty: '3' });
  expect(createQuantityChange(inOne('Carton'), 3)).toMatchObject({
    rcpackqty: '4.50',
    rccube: '0.10',
    rccubetot: '0.45',
  });
  expect(createVolumeChange(inOne('Wrap'), '1')).toEqual({ rcpackqty: '6.00', rccube: '1', rccubetot: '2.00' });
  expect(createVolumeChange(inOne('Crate'), '1')).toEqual({ rccube: '1', rccubetot: '2.00' });
});

test('crating adds the crate once, unless the office forbids it', () => {
  const crated = addMissingCrates({ ...unpacked, rcpacktypelist: 'WRAP,2' });
  expect(crated).toEqual({ rcpacktypelist: 'WRAP,2,CRT,1', rcpacktype: 'Wrap (2), Crate (1)', rcpackqty: '' });
  expect(addMissingCrates(crated)).toEqual(crated);
  configureInventory({ StopCratePacking: 'Yes' });
  expect(addMissingCrates(unpacked)).toEqual(unpacked);
});

test.each([
  ['1.25', ['2.50', '3', '4']],
  ['0', ['1', '2', '3']],
])('a material that goes by volume is counted for an item of %s', (volume, shown) => {
  const counters = new PackCounters();
  counters.load(unpacked, volume);
  expect(shown.map(() => counters.incPacking('WRAP') && counters.shownQuantity('WRAP'))).toEqual(shown);
});

test('where one material is allowed, a second is counted only after the first is cleared', () => {
  configureInventory({}, { MultiplePack: 'n' });
  const counters = new PackCounters();
  counters.load({ ...unpacked, rcpacktype: 'Wrap', rcpackqty: '2' }, '1');
  expect(counters.incPacking('CTN')).toBe(false);
  counters.clear('WRAP');
  counters.incPacking('CTN');
  expect(counters.packing).toEqual({ rcpacktype: 'Carton', rcpacktypelist: '', rcpackqty: '1' });
});
