import { beforeEach, expect, test } from 'vitest';
import type { JobLine } from '#database/rows';
import { remcost } from '../remcost';
import { configureOffice, prepareTestDevice } from '../remcost.fixture';
import type { EditedItem } from './itemSave';

beforeEach(prepareTestDevice);

const metric = { PreferredMeasure: 'cm', PreferredWeightDisplay: 'Kgs' };
const company = { CF: 'Meters', LinearMeasurement: 'mm' };
const tare = { ...company, AutoCalcTare: 'Y' };

test.each<[string, Record<string, string>, EditedItem, EditedItem | undefined, EditedItem]>([
  [
    'the insured value follows the quantity',
    company,
    { rcest: '3', rcinstotal: '150' },
    { rcest: '2', rcinstotal: '150' },
    { rcinstotal: '225' },
  ],
  [
    'the insured value stays as the user has changed it',
    company,
    { rcest: '3', rcinstotal: '99' },
    { rcest: '2', rcinstotal: '150' },
    { rcinstotal: '99' },
  ],
  [
    'the insured value counts for one piece if there was no quantity',
    company,
    { rcest: '3', rcinstotal: '10' },
    { rcest: '0', rcinstotal: '10' },
    { rcinstotal: '30' },
  ],
  [
    'the volume follows from the dimensions',
    company,
    { rcest: '2', rcdepth: '100', rcwidth: '50', rcheight: '40' },
    undefined,
    { rccube: '0.20', rccubetot: '0.40', rcdepth: '1000.00', rcheight: '400.00' },
  ],
  [
    'the entered volume counts if a dimension is missing',
    company,
    { rcest: '2', rcdepth: '0', rcwidth: '50', rcheight: '', rccube: '0.5' },
    undefined,
    { rccube: '0.50', rccubetot: '1.00', rcheight: '0.00' },
  ],
  [
    'a crate is larger than its item',
    company,
    { rcpacktype: 'Crate', rcdepth: '90', rcwidth: '90', rcheight: '90', xpad: '100.00' },
    undefined,
    { rccube: '1.00' },
  ],
  [
    'no quantity counts as 1',
    company,
    { rcest: '', rccube: '0.3', rckgs: '5' },
    undefined,
    { rccubetot: '0.30', rckgstotal: '5.00' },
  ],
  [
    'the stored quantity counts if the form has no field for it',
    company,
    { rcdepth: '100', rcwidth: '50', rcheight: '40' },
    { rcest: '4', rckgs: '10', rclbs: '22.05' },
    { rccubetot: '0.80', rckgstotal: '40.00' },
  ],
  [
    'pounds are calculated from kilograms',
    company,
    { rcest: '2', rckgs: '10' },
    undefined,
    { rclbs: '22.05', rckgstotal: '20.00', rclbstotal: '44' },
  ],
  ['kilograms are calculated from pounds', company, { rclbs: '22.05' }, undefined, { rckgs: '10.00' }],
  [
    'the total weights follow from the stored weights of one piece',
    company,
    { rcest: '3' },
    { rckgs: '10', rclbs: '22.05' },
    { rckgstotal: '30.00', rclbstotal: '66' },
  ],
  [
    'the weights of one piece follow from the total, if the crew weighs all pieces together',
    tare,
    { rcest: '2', rckgstotal: '50' },
    undefined,
    { rclbstotal: '110.23', rckgs: '25.00', rclbs: '55.12' },
  ],
])('saving an item: %s', (_case, parameters, row, before, expected) => {
  configureOffice(metric, parameters);
  expect(remcost.preSave(undefined, row, before)).toMatchObject(expected);
  expect(row).not.toHaveProperty('xpad');
});

test('columns without a field in the form stay as they are', () => {
  configureOffice(metric, tare);
  expect(remcost.preSave(undefined, { tableID: 5, rcdesc: 'Sofa' })).toEqual({ tableID: 5, rcdesc: 'Sofa' });
  configureOffice({ PreferredWeightDisplay: 'Lbs' }, tare);
  expect(remcost.preSave(undefined, { rclbstotal: '9' }, { rclbstotal: '9' })).toEqual({ rclbstotal: '9' });
  expect(remcost.preSave(undefined, { rclbstotal: '22.0462', rcest: '2' })).toMatchObject({ rckgs: '5.00' });
});

test.each([
  [{}, { rcpacker: 'Jo', rcpackshortcut: 'Wrap', rclot: 'Red', rctag: '4' }],
  [{ SavePackMethod: 'No' }, { rcpacker: 'Jo', rcpackshortcut: '', rclot: 'Red', rctag: '4' }],
  [{ InvAddClearPackAndPackMethod: 'Yes' }, { rcpacker: '', rcpackshortcut: '', rclot: 'Red', rctag: '4' }],
])('the next item takes over values of the saved one, depending on the settings %j', (settings, expected) => {
  configureOffice(settings);
  const preserved = { rclot: 'Blue', rctag: '4' };
  remcost.preSave(preserved, { rcpacker: 'Jo', rcpackshortcut: 'Wrap', rclot: 'Red' });
  expect(preserved).toEqual(expected);
});

test.each([
  ['75', '75.00'],
  ['wide', '100.00'],
  ['', '100.00'],
])('the setting "%s" for the padding of crates means %s mm', (CratePadding, expected) => {
  configureOffice({ CratePadding });
  expect(remcost.getCratePadding()).toBe(expected);
});

test.each<[Partial<JobLine>, Record<string, string>, boolean]>([
  [{ rcno: '5', rcto: 'B' }, {}, true],
  [{ rcno: '5', rcto: 'B' }, { InventoryUniqueNumber: 'yes' }, false],
  [{ rcno: '5', rcto: 'A' }, {}, false],
  [{ rcno: '05', rcto: 'A' }, {}, true],
  [{ rcno: '5', rcto: 'A', rcactuals: 'E' }, {}, true],
  [{ rcno: '', rcto: 'A' }, {}, true],
  [{ rcno: '5', rcto: 'B', rclot: 'Red', rctag: '1' }, {}, false],
  [{ rcno: '5', rcto: 'A', rclot: 'Red', rctag: '2' }, {}, true],
  [{ rcno: '5', rcto: 'A', rpidnumber: '' }, {}, true],
])('whether the number of %j is unique with the settings %j', async (line, settings, expected) => {
  configureOffice(settings);
  const [id] = await remcost.save([
    { rpidnumber: '1234', rctype: 'Furniture', rcactuals: 'A', rcno: '5', rcto: 'A', rclot: 'Red', rctag: '1' },
    { rpidnumber: '1234', rctype: 'Labour', rcactuals: 'A', rcno: '05', rcto: 'A' },
  ]);
  expect(await remcost.checkrcno({ rpidnumber: '1234', rcactuals: 'a', ...line })).toBe(expected);
  expect(await remcost.checkrcno({ rpidnumber: '1234', rcactuals: 'a', ...line, tableID: id })).toBe(true);
});

test('a barcode can be used by the item that has it, and by no other', async () => {
  const line = { rpidnumber: '1234', rctype: 'Object', rcactuals: 'A', rcbarcode: 'X1' };
  const [tableID] = await remcost.save(line);
  expect(await remcost.checkBarcode({ ...line, tableID })).toBe(true);
  expect(await remcost.checkBarcode({ ...line, rcto: 'elsewhere' })).toBe(false);
  expect(await remcost.checkBarcode({ ...line, rcbarcode: 'x1' })).toBe(true);
});

test('a dimension can be entered with a decimal comma', () => {
  configureOffice(metric, company);
  const row = remcost.preSave(undefined, { rcdepth: '100,5', rcwidth: '200', rcheight: '100' });
  expect(row).toMatchObject({ rcdepth: '1005.00', rccube: '2.01' });
});
