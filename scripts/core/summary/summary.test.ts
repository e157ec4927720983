/*
 * Saves rows in the local database and reads them back through the functions of the summary's
 * sections, to pin down which rows a whole job shows and which a single diary entry. `job` and
 * `entry` are the two scopes: they share a job number, and `entry` narrows it to diary entry 7.
 * The tests use the same job, so each one starts from an emptied database.
 */
import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
import * as read from './sections';

const rpidnumber = 'R1';
const job = { rp: rpidnumber, isFineArt: false };
const entry = { ...job, entry: { ddid: '7' } };

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  // The office calls the uplift "Collection", so addresses of that type must be left out like
  // those of type "Uplift".
  fillCodes([blankRow<ReferenceRow>({ ctype: 'SysParam', ccode: 'UpliftName', cvalue: 'Collection' })]);
});

/**
 * Rows belong to job R1 unless they name another: a row's own `rpidnumber` is spread last and
 * wins.
 */
const save = (table: 'Remcost' | 'Custcon' | 'Custinvd' | 'Custinvh', rows: object[]) =>
  database.save(
    table,
    rows.map((row) => ({ rpidnumber, ...row })),
  );

test('the further addresses of a job contain neither those of the move nor service providers', async () => {
  const types = ['Collection', 'Uplift', 'Uplift 2', 'Delivery', 'Transferee'].map((cctype) => ({ cctype }));
  // Types are compared as a whole, so "Uplift 2" stays although "Uplift" is left out. "Store"
  // drops out because it belongs to R2.
  await save('Custcon', [...types, { cctype: 'Vet', ccisdsp: 'Y' }, { cctype: 'Store', rpidnumber: 'R2' }]);
  expect(await read.readAddresses(job)).toMatchObject([{ cctype: 'Uplift 2' }]);
});

test('the quantities of the same material on the same day are added up', async () => {
  const carton = { rctype: 'Packing', inid: '5', rcdesc: 'Carton' };
  await save('Remcost', [
    { ...carton, rcest: '0.1', ddid: '7' },
    { ...carton, rcest: '0.2', rcextra: '1', ddid: '8' },
    { ...carton, rcest: '9', rcinvent: 'Y' },
    { rctype: 'Crate', rcdesc: 'Piano crate', rcest: '1' },
    { rctype: 'Crate', rcdesc: 'Mirror crate', rcest: '2' },
  ]);
  const rows = await read.readMaterials(job);
  const quantities = (separateEntries: boolean) => read.mergeMaterials(rows, separateEntries).map(({ rcest }) => rcest);
  // The two cartons give 0.1 + 0.2 as exactly "0.3", without a floating-point remainder. The one
  // with 9 comes from the inventory and is not read for a whole job. The crates have no item code
  // and keep their own lines.
  expect(quantities(false)).toEqual(['0.3', '1', '2']);
  // Now the entry is part of the key, so the cartons of entries 7 and 8 stay apart.
  expect(quantities(true)).toEqual(['0.1', '0.2', '1', '2']);
});

test('the item code "0" stands for no code, so such materials are told apart by their descriptions', async () => {
  const crate = (rcdesc: string) => ({ rctype: 'Crate', inid: '0', rcdesc, rcest: '1' });
  await save('Remcost', ['Piano crate', 'Mirror crate', 'Piano crate'].map(crate));
  const merged = read.mergeMaterials(await read.readMaterials(job), false);
  expect(merged.map(({ rcdesc, rcest }) => `${rcdesc} ${rcest}`)).toEqual(['Piano crate 2', 'Mirror crate 1']);
});

test('if a diary entry was moved to another job, its crew belongs to that job', async () => {
  await database.save('Diary', { ddid: '7', rpidnumber });
  const crew = [{ ddid: '7', rpidnumber: 'R2' }, { ddid: '8' }, { rpidnumber: 'R2' }];
  await save(
    'Remcost',
    crew.map((line, index) => ({ rctype: 'Labour', rcno: String(index), ...line })),
  );
  const names = async (scope: read.SummaryScope) => (await read.readLabour(scope)).map(({ rcno }) => rcno);
  expect(await names(job)).toEqual(['0', '1']);
  expect(await names(entry)).toEqual(['0']);
  expect(await names({ ...job, rp: 'R2' })).toEqual(['2']);
  expect(await names({ ...job, rp: '' })).toEqual([]);
});

test('the summary of a diary entry has its vehicles with their drivers, and only charges of open invoices', async () => {
  // Jo and Kim are the crew of T1, because their `rcapplyid` equals its `rcid`. T2 has no `rcid`
  // and gets an empty driver; T3 belongs to entry 8.
  await save('Remcost', [
    { rctype: 'Vehicle', rcno: 'T1', rcid: '1', ddid: '7' },
    { rctype: 'Vehicle', rcno: 'T2', ddid: '7' },
    { rctype: 'Vehicle', rcno: 'T3', ddid: '8' },
    ...['Jo', 'Kim'].map((rcno) => ({ rctype: 'Labour', rcno, rcapplyid: '1' })),
  ]);
  await save('Custinvh', [
    { ciinv: '1', cihupdated: 'Y' },
    { ciinv: '2', cihupdated: 'N' },
  ]);
  // The last charge has no invoice row, so it is missing from both scopes.
  await save('Custinvd', [{ ciinv: '1' }, { ciinv: '2' }, { ciinv: 'deleted' }]);
  expect(await read.readVehicles(entry)).toMatchObject([{ driver: 'Jo, Kim' }, { driver: '' }]);
  expect(await read.readCharges(entry)).toMatchObject([{ ciinv: '2' }]);
  expect(await read.readCharges(job)).toMatchObject([{ ciinv: '1' }, { ciinv: '2' }]);
});
