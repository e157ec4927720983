import { beforeEach, expect, test, vi } from 'vitest';
import { type DynamicModalDescription, dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { itemButtons } from '#core/toolkit/editor/itemButtons';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { fillCodes } from '#session/codes.fixture';
import { blankRow, type ReferenceRow } from '#session/rows';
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
const doublePrice = { cidrate: '2200.00', cidratetax: '200.00', cidvalue: '2200.00', cidtax: '200.00' };

test.each<[string, Record<string, string>, object | undefined, object]>([
  ['description', { ciddesc: 'Move' }, doublePrice, { ciddesc: 'Move', ...doublePrice }],
  ['date', { ciddate: '2026-03-02' }, doublePrice, { ciddateiso: '2026-03-02', ...doublePrice }],
  ['quantity', { cidqty: '3' }, undefined, { cidqty: '3', cidvalue: '3300.00', cidtax: '300.00' }],
  [
    'quantity',
    { cidqty: '3' },
    doublePrice,
    { cidqty: '3', cidrate: '2200.00', cidvalue: '6600.00', cidtax: '600.00' },
  ],
  ['quantity', { cidqty: '3' }, { cidtaxrate: '' }, { cidqty: '3', cidvalue: '3300.00', cidtax: '300.00' }],
  [
    'rate',
    { cidrate: '50' },
    { cidqty: '4' },
    { cidrate: '55.00', cidvalue: '220.00', cidratetax: '5.00', cidtax: '20.00' },
  ],
  [
    'value',
    { cidvalue: '300' },
    { cidqty: '3' },
    { cidrate: '110.00', cidvalue: '330.00', cidratetax: '10.00', cidtax: '30.00' },
  ],
  ['quantity', { cidqty: '2' }, { cidrate: '', cidvalue: '' }, { cidqty: '2', cidrate: '', cidvalue: '' }],
])('a new %s (%o) is applied to the price that the server has sent while the form was open: %o', async (...values) => {
  const [, entered, officeChange, expected] = values;
  const [tableID = 0] = await custinvd.save(charge);
  fillInNextForm(entered, () => officeChange && custinvd.save({ tableID, ...officeChange }));
  await editCharge(tableID);
  expect(await custinvd.getByTid(tableID)).toMatchObject([{ ...charge, ...officeChange, ...expected }]);
});

test.each([
  ['0.38', '250', '95.00', '114.00'],
  ['1.12', '90', '100.80', '120.96'],
  ['0.385', '1000', '385.00', '462.00'],
  ['45', '7.25', '326.25', '391.50'],
])('a rate of %s, then a quantity of %s, gives a value of %s, or %s with tax', async (rate, qty, net, gross) => {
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
])('a product with the tax code "%s" and an entered rate of 1000 costs %s', async (ctax, value, tax) => {
  const taxRates = { VAT: '20', FREE: '0' };
  fillCodes(Object.entries(taxRates).map(([ccode, ccost]) => blankRow<ReferenceRow>({ ctype: 'Tax', ccode, ccost })));
  const product = { ccode: 'MOVE', cdesc: 'Removal', cdisplaycode: 'I', ctax };
  const [chargeId = 0] = await custinvd.addCharges({ rpidnumber: '1', ciinv: 'A', chargeList: [product] });
  fillInNextForm({ cidrate: '1000' });
  await editCharge(chargeId);
  expect(await custinvd.getByTid(chargeId)).toMatchObject([{ cidvalue: value, cidtax: tax, gstcode: ctax }]);
  const [costId = 0] = await costs.addCosts({ rpidnumber: '1', chid: 'B', costsList: [product] });
  fillInNextForm({ costspricerate: '1000' });
  await editCost(costId);
  expect(await costs.getByTid(costId)).toMatchObject([{ costspriceest: value, costspricetax: tax, gstcode: ctax }]);
});

test('if a line only has a tax code, its tax is calculated with the rate of that code', async () => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Tax', ccode: 'VAT', ccost: '10' })]);
  const [tableID = 0] = await custinvd.save({ ...charge, gstcode: 'VAT', cidtaxrate: '' });
  fillInNextForm({ cidrate: '2000' });
  await editCharge(tableID);
  expect(await custinvd.getByTid(tableID)).toMatchObject([doublePrice]);
});

test('the question before a charge is deleted names it as the account does', async () => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'SysParam', ccode: 'StorageName', cvalue: 'Warehouse' })]);
  const [tableID = 0] = await custinvd.save({ ...charge, ciddesc: 'Storage, one week' });
  const open = vi.spyOn(dynamicModal, 'open').mockResolvedValue(undefined);
  const askYesNo = vi.spyOn(message, 'askYesNo').mockResolvedValue(false);
  await editCharge(tableID);
  await itemButtons(open.mock.lastCall?.[0] as unknown as DynamicModalDescription)
    .at(-1)
    ?.confirm();
  expect(askYesNo.mock.lastCall?.[1]).toMatchObject({ subject: 'Warehouse, one week' });
});
