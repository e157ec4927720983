import { beforeEach, describe, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { accountForm } from '#forms/account/accountForm';
import { account, loadAccount } from '#forms/account/accountList';
import { addCharge } from '#forms/account/lines/addLines';
import { editCharge, editCost } from '#forms/account/lines/lineEditor';
import { addJTC } from '#forms/account/office/jobTypeCreator';
import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { toTwoDecimals } from '#values/money';
import type { OfficeRow } from '../../company/createRows';
import { JOB, withSetting } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from '../twoPhones/bothPhones';
import { fillInNextChargeForm } from './chargeForm';

/** As the office writes it: three times what one costs with its tax. */
const three = {
  cidqty: '3',
  cidrate: '10.0500',
  cidratetax: '1.68',
  cidvalue: '30.15',
  cidtax: '5.04',
  cidtaxrate: '20',
};
const hours = {
  costsqtyest: '16',
  costspricerate: '45.00',
  costspriceratetax: '7.50',
  costspriceest: '720.00',
  costspricetax: '120.00',
  costspricetaxrate: '20',
};

/** What each of two types without a network, and what one reads who types both. */
const roads: [string, 'Costs' | 'Custinvd', OfficeRow, OfficeRow, OfficeRow, OfficeRow][] = [
  [
    'the rate and the quantity of a cost',
    'Costs',
    hours,
    { costspricerate: '33.33' },
    { costsqtyest: '10' },
    { costspriceest: '399.96', costspricetax: '66.66' },
  ],
  [
    'the rate and the quantity of a charge',
    'Custinvd',
    three,
    { cidrate: '0.38' },
    { cidqty: '250' },
    { cidvalue: '114.00', cidtax: '19.00' },
  ],
  [
    'the value and the quantity of a charge',
    'Custinvd',
    three,
    { cidvalue: '100' },
    { cidqty: '6' },
    { cidvalue: '239.98', cidtax: '40.00' },
  ],
  [
    'the tax and the rate of a charge',
    'Custinvd',
    three,
    { gstcode: 'ZERO' },
    { cidrate: '150' },
    { cidrate: '150.00', cidratetax: '0.00', cidvalue: '450.00', cidtax: '0.00' },
  ],
  [
    'the tax and the value of a cost',
    'Costs',
    { ...hours, costspricetaxrate: '0', costspriceratetax: '0.00', costspricetax: '0.00' },
    { gstcode: 'VAT' },
    { costspriceest: '800' },
    { costspricerate: '60.00', costspriceratetax: '10.00', costspriceest: '960.00', costspricetax: '160.00' },
  ],
];

test.each(roads.flatMap((road) => sendingOrders.map((order) => [...road, order] as const)))(
  'two colleagues type %s, and it costs what both say',
  async (_, table, line, ofJS, ofKB, expected, order) => {
    const [name, edit] = table === 'Costs' ? (['costid', editCost] as const) : (['cidid', editCharge] as const);
    const key = { [name]: '90001' };
    await device.editOfficeRows(table, { ...key, rpidnumber: JOB, ...line });
    const conditions = [{ name, op: 'key', val: '90001' }] as const;
    const stored = () => database.q({ table: table as 'Costs', conditions: conditions as never });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (who) => {
      fillInNextChargeForm(who === 'JS' ? ofJS : ofKB);
      await edit((await stored())[0]!.tableID);
    });
    const figures = (rows: readonly object[]) =>
      (rows as OfficeRow[]).map((row) =>
        Object.fromEntries(Object.keys(expected).map((name) => [name, toTwoDecimals(row[name])])),
      );
    expect(figures(await device.officeRows(table, key))).toEqual([expected]);
    for (const who of order) {
      await switchToPhoneOf(who);
      expect(figures(await stored())).toEqual([expected]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

test.each(
  [true, false].flatMap((isTaxed) => (['Custinvd', 'Costs'] as const).map((table) => [isTaxed, table] as const)),
)(
  'the office has what the form said, though the same figure was another price before (with tax: %s, %s)',
  async (isTaxed, table) => {
    const [line, names] =
      table === 'Costs'
        ? ([hours, ['costid', 'costspricerate', 'costspriceratetax', 'costspricetaxrate', 'costsdesc']] as const)
        : ([three, ['cidid', 'cidrate', 'cidratetax', 'cidtaxrate', 'ciddesc']] as const);
    const [id, rate, rateTax, taxRate, text] = names;
    const before = isTaxed ? { [rateTax]: '0.00', [taxRate]: '0' } : { [rateTax]: '20.00', [taxRate]: '20' };
    await device.editOfficeRows(table, { [id]: '90001', rpidnumber: JOB, ...line, [rate]: '120.00', ...before });
    await switchToPhoneOf('JS');
    await syncJob();
    await device.editOfficeRows(table, { [id]: '90001', [text]: 'Piano, two floors' });
    const conditions = [{ name: id, op: 'key', val: '90001' }] as never;
    const [stored] = await database.q({ table: table as 'Costs', conditions });
    fillInNextChargeForm({ [rate]: isTaxed ? '100' : '120', gstcode: isTaxed ? 'VAT' : 'ZERO' });
    await (table === 'Costs' ? editCost : editCharge)(stored!.tableID);
    await syncJob();
    const [there] = await device.officeRows(table, { [id]: '90001' });
    expect([there![text], toTwoDecimals(there![rate]), toTwoDecimals(there![rateTax])]).toEqual([
      'Piano, two floors',
      '120.00',
      isTaxed ? '20.00' : '0.00',
    ]);
  },
);

test('a charge that one has counted and deleted comes back for the price of a colleague, and costs both', async () => {
  const key = { cidid: '90001' };
  await device.editOfficeRows('Custinvd', { ...key, rpidnumber: JOB, ...three });
  const stored = async () => (await custinvd.get({ mid: '90001' }))[0]!;
  await workOnBothPhones(['KB', 'JS'], async () => {});
  await workOnBothPhones(['KB', 'JS'], async (who) => {
    const { tableID } = await stored();
    fillInNextForm(who === 'JS' ? { cidqty: '250' } : { cidrate: '0.38' });
    await editCharge(tableID);
    if (who === 'JS') await custinvd.del(tableID);
  });
  expect(await device.officeRows('Custinvd', key)).toMatchObject([
    { cidqty: '250', cidvalue: '114.00', cidtax: '19.00' },
  ]);
});

test('a price whose answer was lost stays when a colleague who has read it picks another tax', async () => {
  const key = { cidid: '90001' };
  await device.editOfficeRows('Custinvd', { ...key, rpidnumber: JOB, ...three });
  const edit = async (typed: OfficeRow) => {
    fillInNextChargeForm(typed as Record<string, string>);
    await editCharge((await custinvd.get({ mid: '90001' }))[0]!.tableID);
  };
  await workOnBothPhones(['KB', 'JS'], async () => {});
  await switchToPhoneOf('JS');
  await edit({ cidrate: '150' });
  await device.simulateFault({ lose: true, about: '180.00' });
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await workOnBothPhones(['KB', 'JS'], async (who) => {
    if (who === 'JS') return;
    await syncJob();
    await edit({ gstcode: 'ZERO' });
  });
  const [row] = await device.officeRows('Custinvd', key);
  expect([row!.cidrate, row!.cidratetax, row!.cidvalue].map(toTwoDecimals)).toEqual(['150.00', '0.00', '450.00']);
});

test('a charge that the office knows without a price has one after "Refresh"', async () => {
  Object.assign(account, { job: JOB, isCosting: false });
  await loadAccount();
  vi.spyOn(message, 'askYesNo').mockResolvedValueOnce(true);
  await accountForm.commands.find(({ text }) => text === 'Refresh')?.run?.();
  // Two weeks of storage, at 38.00 each and a tax of 20%.
  expect(await custinvd.get({ rp: JOB, rpdid: 'STORE' })).toMatchObject([{ cidqty: '2', cidvalue: '91.20' }]);
});

describe('a job without an invoice', () => {
  const job = 'R10267';
  const charge = (cdesc: string) => addCharge([{ ccode: cdesc, cdesc, cdisplaycode: 'I' }]);

  beforeEach(async () => {
    expect(await device.send({ rpidnumber: job })).toBe(true);
    Object.assign(account, { job, isCosting: false });
    await loadAccount();
    await charge('Piano');
  });

  /** They stand on one invoice, here and at the office. */
  async function expectCharges(...names: string[]): Promise<void> {
    await loadAccount();
    expect(await device.pendingChanges()).toEqual([]);
    const invoices = await custinvh.get({ rp: job });
    expect(invoices).toHaveLength(1);
    const { ciinv } = invoices[0]!;
    const namesOn = (rows: readonly OfficeRow[]) =>
      rows.filter((row) => row.ciinv === ciinv).map(({ ciddesc }) => ciddesc);
    expect(namesOn(account.charges as never).sort()).toEqual(names);
    expect(await device.officeRows('Custinvh', { rpidnumber: job })).toMatchObject([{ ciinv }]);
    expect(namesOn(await device.officeRows('Custinvd', { rpidnumber: job })).sort()).toEqual(names);
  }

  test('gets one for all that is charged while the first charge is on its way', async () => {
    device.beforeNextReply(() => charge('Packing'));
    expect(await device.send()).toBe(true);
    await charge('Storage');
    expect(await device.send()).toBe(true);
    await expectCharges('Packing', 'Piano', 'Storage');
  });

  test('gets one before the charge goes, where a large send goes in parts', async () => {
    await withSetting('SyncBurstCount', '1', async () => {
      for (const _ of [1, 2]) expect(await device.send()).toBe(true);
    });
    await expectCharges('Piano');
  });

  test('gets one although the answer was lost and the office has closed it meanwhile', async () => {
    await device.simulateFault({ lose: true });
    expect(await device.send()).toBe(false);
    const [invoice] = await device.officeRows('Custinvh', { rpidnumber: job });
    await device.editOfficeRows('Custinvh', { ...invoice, cihupdated: 'Y' });
    expect(await device.send()).toBe(true);
    expect(await device.officeRows('Custinvh', { rpidnumber: job })).toHaveLength(1);
    expect(await device.officeRows('Custinvd', { rpidnumber: job })).toHaveLength(1);
  });

  test('gets one, and the charge once, although the office says no more than "TRUE" and sets the price', async () => {
    await device.simulateFault({ plain: true, about: 'Piano' });
    expect(await device.send()).toBe(true);
    const [{ cidid = '' } = {}] = await device.officeRows('Custinvd', { rpidnumber: job });
    await device.editOfficeRows('Custinvd', { cidid, cidrate: '144.00', cidvalue: '144.00' });
    expect(await device.send({ rpidnumber: job })).toBe(true);
    await expectCharges('Piano');
  });

  test('gets one for the first charge and for the kind of job that is asked for at once', async () => {
    await setCurrentRemoval(job);
    fillInNextForm({ jtcJobType: 'LOCAL' });
    await addJTC();
    await expectCharges('Local move', 'Piano');
  });
});
