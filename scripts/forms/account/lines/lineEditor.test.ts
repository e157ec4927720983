import { beforeEach, expect, test, vi } from 'vitest';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { itemButtons } from '#core/toolkit/editor/itemButtons';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type CodeRow } from '#session/rows';
import { subtractTax } from '#values/money';
import { editCharge, editCost } from './lineEditor';

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

const charge = {
  ciddesc: 'Removal',
  cidqty: '1',
  cidrate: '1100.00',
  cidratetax: '100.00',
  cidvalue: '1100.00',
  cidtax: '100.00',
  cidtaxrate: '10',
};
const twice = { cidrate: '2200.00', cidratetax: '200.00', cidvalue: '2200.00', cidtax: '200.00' };

test.each<[string, Record<string, string>, object | undefined, object]>([
  ['a description', { ciddesc: 'Move' }, twice, { ciddesc: 'Move', ...twice }],
  ['a date', { ciddate: '2026-03-02' }, twice, { ciddateiso: '2026-03-02', ...twice }],
  ['a quantity', { cidqty: '3' }, undefined, { cidqty: '3', cidvalue: '3300.00', cidtax: '300.00' }],
  ['a quantity', { cidqty: '3' }, twice, { cidqty: '3', cidrate: '2200.00', cidvalue: '6600.00', cidtax: '600.00' }],
  ['a quantity', { cidqty: '3' }, { cidtaxrate: '' }, { cidqty: '3', cidvalue: '3300.00', cidtax: '300.00' }],
  [
    'a rate',
    { cidrate: '50' },
    { cidqty: '4' },
    { cidrate: '55.00', cidvalue: '220.00', cidratetax: '5.00', cidtax: '20.00' },
  ],
  [
    'a value',
    { cidvalue: '300' },
    { cidqty: '3' },
    { cidrate: '110.00', cidvalue: '330.00', cidratetax: '10.00', cidtax: '30.00' },
  ],
  ['a quantity', { cidqty: '2' }, { cidrate: '', cidvalue: '' }, { cidqty: '2', cidrate: '', cidvalue: '' }],
])('%s is changed in a line %o that has become %o meanwhile', async (_, typed, elsewhere, expected) => {
  const [tableID = 0] = await custinvd.save(charge);
  fillInNextForm(typed, () => elsewhere && custinvd.save({ tableID, ...elsewhere }));
  await editCharge(tableID);
  expect(await custinvd.getByTid(tableID)).toMatchObject([{ ...charge, ...elsewhere, ...expected }]);
});

test.each([
  ['0.38', '250', '95.00', '114.00'],
  ['1.12', '90', '100.80', '120.96'],
  ['0.385', '1000', '385.00', '462.00'],
  ['45', '7.25', '326.25', '391.50'],
])('%s each, and %s of them when it is known, come to %s and with the tax to %s', async (rate, qty, net, gross) => {
  const [tableID = 0] = await custinvd.save({ ciddesc: 'Haulage', cidqty: '1', cidtaxrate: '20' });
  fillInNextForm({ cidrate: rate });
  await editCharge(tableID);
  fillInNextForm({ cidqty: qty });
  await editCharge(tableID);
  const [line] = await custinvd.getByTid(tableID);
  expect([subtractTax(line!.cidvalue, line!.cidtax), line!.cidvalue]).toEqual([net, gross]);
});

test.each([
  ['VAT', '1200.00', '200.00'],
  ['FREE', '1000.00', '0.00'],
  ['', '1000.00', '0.00'],
])('a product with the tax "%s" that is priced by hand costs %s', async (ctax, value, tax) => {
  const codes = { VAT: '20', FREE: '0' };
  fillCodes(Object.entries(codes).map(([ccode, ccost]) => blankRow<CodeRow>({ ctype: 'Tax', ccode, ccost })));
  const product = { ccode: 'MOVE', cdesc: 'Removal', cdisplaycode: 'I', ctax };
  const [charged = 0] = await custinvd.addCharges({ rpidnumber: '1', ciinv: 'A', chargeList: [product] });
  fillInNextForm({ cidrate: '1000' });
  await editCharge(charged);
  expect(await custinvd.getByTid(charged)).toMatchObject([{ cidvalue: value, cidtax: tax, gstcode: ctax }]);
  const [cost = 0] = await costs.addCosts({ rpidnumber: '1', chid: 'B', costsList: [product] });
  fillInNextForm({ costspricerate: '1000' });
  await editCost(cost);
  expect(await costs.getByTid(cost)).toMatchObject([{ costspriceest: value, costspricetax: tax, gstcode: ctax }]);
});

test('a line that came with its tax code alone is taxed at the rate of that code', async () => {
  fillCodes([blankRow<CodeRow>({ ctype: 'Tax', ccode: 'VAT', ccost: '10' })]);
  const [tableID = 0] = await custinvd.save({ ...charge, gstcode: 'VAT', cidtaxrate: '' });
  fillInNextForm({ cidrate: '2000' });
  await editCharge(tableID);
  expect(await custinvd.getByTid(tableID)).toMatchObject([twice]);
});

test('who deletes a charge is asked by the name that the account gives it', async () => {
  fillCodes([blankRow<CodeRow>({ ctype: 'SysParam', ccode: 'StorageName', cvalue: 'Warehouse' })]);
  const [tableID = 0] = await custinvd.save({ ...charge, ciddesc: 'Storage, one week' });
  const open = vi.spyOn(dynamicModal, 'open').mockResolvedValue(undefined);
  const agrees = vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  await editCharge(tableID);
  await itemButtons(open.mock.lastCall?.[0] as unknown as DynamicModalDescription)
    .at(-1)
    ?.confirm();
  expect(agrees.mock.lastCall?.[1]).toMatchObject({ subject: 'Warehouse, one week' });
});
