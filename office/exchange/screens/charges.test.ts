import { beforeEach, describe, expect, test, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { accountForm } from '#forms/account/accountForm';
import { accountState, loadAccount } from '#forms/account/accountList';
import { addCharge } from '#forms/account/lines/addLines';
import { editCharge, editCost } from '#forms/account/lines/lineEditor';
import { addJTC } from '#forms/account/office/jobTypeCreator';
import { refreshCharges } from '#forms/account/office/refreshCharges';
import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { toTwoDecimals } from '#values/money';
import type { OfficeRow } from '../../company/createRows';
import { JOB, withSetting } from '../testDevice';
import { device, sendingOrders, switchToPhoneOf, syncJob, workOnBothPhones } from '../twoPhones/bothPhones';
import { fillInNextChargeForm } from './chargeForm';

/*
 * A charge is a line of an invoice (table `Custinvd`), and a cost is a line of an offer (table `Costs`). Stored prices
 * contain the tax, but users type them without it. A typed price of 100 with a tax of 20% is stored as 120.00.
 */

/** 3 pieces at 10.05 each. */
const officeCharge = {
  cidqty: '3',
  cidrate: '10.0500',
  cidratetax: '1.68',
  cidvalue: '30.15',
  cidtax: '5.04',
  cidtaxrate: '20',
};
/** 16 hours at 45.00 each. */
const officeCost = {
  costsqtyest: '16',
  costspricerate: '45.00',
  costspriceratetax: '7.50',
  costspriceest: '720.00',
  costspricetax: '120.00',
  costspricetaxrate: '20',
};

/** The expected price is the one that a single user would get by typing both. */
const editsOfBoth: [
  fields: string,
  table: 'Costs' | 'Custinvd',
  officeLine: OfficeRow,
  typedByJS: OfficeRow,
  typedByKB: OfficeRow,
  expectedPrice: OfficeRow,
][] = [
  [
    'the rate and the quantity of a cost',
    'Costs',
    officeCost,
    { costspricerate: '33.33' },
    { costsqtyest: '10' },
    { costspriceest: '399.96', costspricetax: '66.66' },
  ],
  [
    'the rate and the quantity of a charge',
    'Custinvd',
    officeCharge,
    { cidrate: '0.38' },
    { cidqty: '250' },
    { cidvalue: '114.00', cidtax: '19.00' },
  ],
  [
    'the value and the quantity of a charge',
    'Custinvd',
    officeCharge,
    { cidvalue: '100' },
    { cidqty: '6' },
    { cidvalue: '239.98', cidtax: '40.00' },
  ],
  [
    'the tax and the rate of a charge',
    'Custinvd',
    officeCharge,
    { gstcode: 'ZERO' },
    { cidrate: '150' },
    { cidrate: '150.00', cidratetax: '0.00', cidvalue: '450.00', cidtax: '0.00' },
  ],
  [
    'the tax and the value of a cost',
    'Costs',
    { ...officeCost, costspricetaxrate: '0', costspriceratetax: '0.00', costspricetax: '0.00' },
    { gstcode: 'VAT' },
    { costspriceest: '800' },
    { costspricerate: '60.00', costspriceratetax: '10.00', costspriceest: '960.00', costspricetax: '160.00' },
  ],
];

test.each(editsOfBoth.flatMap((edits) => sendingOrders.map((order) => [...edits, order] as const)))(
  'if two colleagues change %s without a network, the price is calculated from both changes',
  async (_, table, officeLine, typedByJS, typedByKB, expectedPrice, order) => {
    const [keyColumn, edit] = table === 'Costs' ? (['costid', editCost] as const) : (['cidid', editCharge] as const);
    const key = { [keyColumn]: '90001' };
    await device.editOfficeRows(table, { ...key, rpidnumber: JOB, ...officeLine });
    const conditions = [{ name: keyColumn, op: 'key', val: '90001' }] as const;
    const readStoredLines = () => database.q({ table: table as 'Costs', conditions: conditions as never });
    await workOnBothPhones(order, async () => {});
    await workOnBothPhones(order, async (name) => {
      fillInNextChargeForm(name === 'JS' ? typedByJS : typedByKB);
      await edit((await readStoredLines())[0]!.tableID);
    });
    const pricesOf = (lines: readonly object[]) =>
      (lines as OfficeRow[]).map((line) =>
        Object.fromEntries(Object.keys(expectedPrice).map((column) => [column, toTwoDecimals(line[column])])),
      );
    expect(pricesOf(await device.officeRows(table, key))).toEqual([expectedPrice]);
    for (const name of order) {
      await switchToPhoneOf(name);
      expect(pricesOf(await readStoredLines())).toEqual([expectedPrice]);
      expect(await device.pendingChanges()).toEqual([]);
    }
  },
);

// The stored rate is 120.00 before and after the change. Only the tax in it is another one.
test.each(
  [true, false].flatMap((isTaxed) => (['Custinvd', 'Costs'] as const).map((table) => [isTaxed, table] as const)),
)(
  'the office gets a new price even if the stored rate is the same number as before (now with tax: %s, table %s)',
  async (isTaxed, table) => {
    const [officeLine, columns] =
      table === 'Costs'
        ? ([officeCost, ['costid', 'costspricerate', 'costspriceratetax', 'costspricetaxrate', 'costsdesc']] as const)
        : ([officeCharge, ['cidid', 'cidrate', 'cidratetax', 'cidtaxrate', 'ciddesc']] as const);
    const [key, rate, rateTax, taxRate, description] = columns;
    const taxBefore = isTaxed ? { [rateTax]: '0.00', [taxRate]: '0' } : { [rateTax]: '20.00', [taxRate]: '20' };
    await device.editOfficeRows(table, {
      [key]: '90001',
      rpidnumber: JOB,
      ...officeLine,
      [rate]: '120.00',
      ...taxBefore,
    });
    await switchToPhoneOf('JS');
    await syncJob();
    // The office changes the same row meanwhile, so that the phone has to merge the new price.
    await device.editOfficeRows(table, { [key]: '90001', [description]: 'Piano, two floors' });
    const conditions = [{ name: key, op: 'key', val: '90001' }] as never;
    const [storedLine] = await database.q({ table: table as 'Costs', conditions });
    fillInNextChargeForm({ [rate]: isTaxed ? '100' : '120', gstcode: isTaxed ? 'VAT' : 'ZERO' });
    await (table === 'Costs' ? editCost : editCharge)(storedLine!.tableID);
    await syncJob();
    const [lineAfter] = await device.officeRows(table, { [key]: '90001' });
    expect([lineAfter![description], toTwoDecimals(lineAfter![rate]), toTwoDecimals(lineAfter![rateTax])]).toEqual([
      'Piano, two floors',
      '120.00',
      isTaxed ? '20.00' : '0.00',
    ]);
  },
);

test('a charge that a user has changed and deleted comes back if a colleague has changed its price, with both changes', async () => {
  const key = { cidid: '90001' };
  await device.editOfficeRows('Custinvd', { ...key, rpidnumber: JOB, ...officeCharge });
  const readStoredCharge = async () => (await custinvd.get({ mid: '90001' }))[0]!;
  await workOnBothPhones(['KB', 'JS'], async () => {});
  await workOnBothPhones(['KB', 'JS'], async (name) => {
    const { tableID } = await readStoredCharge();
    fillInNextForm(name === 'JS' ? { cidqty: '250' } : { cidrate: '0.38' });
    await editCharge(tableID);
    if (name === 'JS') await custinvd.del(tableID);
  });
  expect(await device.officeRows('Custinvd', key)).toMatchObject([
    { cidqty: '250', cidvalue: '114.00', cidtax: '19.00' },
  ]);
});

test('if the reply to a new rate was lost and a colleague removes its tax, the new rate stays, without tax', async () => {
  const key = { cidid: '90001' };
  await device.editOfficeRows('Custinvd', { ...key, rpidnumber: JOB, ...officeCharge });
  const typeIntoForm = async (typed: OfficeRow) => {
    fillInNextChargeForm(typed as Record<string, string>);
    await editCharge((await custinvd.get({ mid: '90001' }))[0]!.tableID);
  };
  await workOnBothPhones(['KB', 'JS'], async () => {});
  await switchToPhoneOf('JS');
  await typeIntoForm({ cidrate: '150' });
  // With its tax, the new rate is 180.00.
  await device.simulateFault({ lose: true, about: '180.00' });
  expect(await device.send({ rpidnumber: JOB })).toBe(false);
  await workOnBothPhones(['KB', 'JS'], async (name) => {
    if (name === 'JS') return;
    await syncJob();
    await typeIntoForm({ gstcode: 'ZERO' });
  });
  const [officeLine] = await device.officeRows('Custinvd', key);
  expect([officeLine!.cidrate, officeLine!.cidratetax, officeLine!.cidvalue].map(toTwoDecimals)).toEqual([
    '150.00',
    '0.00',
    '450.00',
  ]);
});

test('"Refresh" on the account page calculates the price of a charge that has none at the office', async () => {
  Object.assign(accountState, { job: JOB, isCosting: false });
  await loadAccount();
  vi.spyOn(message, 'askYesNo').mockResolvedValueOnce(true);
  await accountForm.commands.find(({ text }) => text === 'Refresh')?.run?.();
  // Two weeks of storage, at 38.00 each and a tax of 20%.
  expect(await custinvd.get({ rp: JOB, rpdid: 'STORE' })).toMatchObject([{ cidqty: '2', cidvalue: '91.20' }]);
});

test('a text that the office corrects just when "Refresh" sends the charges again stays', async () => {
  Object.assign(accountState, { job: JOB, isCosting: false });
  await loadAccount();
  const { cidid } = accountState.charges[0]!;
  const { save } = custinvd;
  vi.spyOn(custinvd, 'save').mockImplementationOnce(async (...parameters) => {
    await device.editOfficeRows('Custinvd', { cidid, ciddesc: 'Corrected' });
    await device.send({ updatesOf: JOB });
    return save(...parameters);
  });
  vi.spyOn(message, 'askYesNo').mockResolvedValueOnce(true);
  await refreshCharges();
  expect(await device.officeRows('Custinvd', { cidid })).toMatchObject([{ ciddesc: 'Corrected' }]);
});

describe('a job without an invoice', () => {
  const job = 'R10267';
  const addChargeNamed = (cdesc: string) => addCharge([{ ccode: cdesc, cdesc, cdisplaycode: 'I' }]);

  beforeEach(async () => {
    expect(await device.send({ rpidnumber: job })).toBe(true);
    Object.assign(accountState, { job, isCosting: false });
    await loadAccount();
    await addChargeNamed('Piano');
  });

  async function expectOneInvoiceWith(...chargeNames: string[]): Promise<void> {
    await loadAccount();
    expect(await device.pendingChanges()).toEqual([]);
    const invoices = await custinvh.get({ rp: job });
    expect(invoices).toHaveLength(1);
    const { ciinv } = invoices[0]!;
    const namesOnInvoice = (charges: readonly OfficeRow[]) =>
      charges.filter((charge) => charge.ciinv === ciinv).map(({ ciddesc }) => ciddesc);
    expect(namesOnInvoice(accountState.charges as never).sort()).toEqual(chargeNames);
    expect(await device.officeRows('Custinvh', { rpidnumber: job })).toMatchObject([{ ciinv }]);
    expect(namesOnInvoice(await device.officeRows('Custinvd', { rpidnumber: job })).sort()).toEqual(chargeNames);
  }

  test('gets one invoice for all charges, even if some are added while the first one is being sent or later', async () => {
    device.beforeNextReply(() => addChargeNamed('Packing'));
    expect(await device.send()).toBe(true);
    await addChargeNamed('Storage');
    expect(await device.send()).toBe(true);
    await expectOneInvoiceWith('Packing', 'Piano', 'Storage');
  });

  test('gets its invoice before its first charge is sent, if each request may contain only one change', async () => {
    await withSetting('SyncBurstCount', '1', async () => {
      for (const _ of [1, 2]) expect(await device.send()).toBe(true);
    });
    await expectOneInvoiceWith('Piano');
  });

  test('gets only one invoice, even if the first reply was lost and the office has closed the invoice meanwhile', async () => {
    await device.simulateFault({ lose: true });
    expect(await device.send()).toBe(false);
    const [invoice] = await device.officeRows('Custinvh', { rpidnumber: job });
    await device.editOfficeRows('Custinvh', { ...invoice, cihupdated: 'Y' });
    expect(await device.send()).toBe(true);
    expect(await device.officeRows('Custinvh', { rpidnumber: job })).toHaveLength(1);
    expect(await device.officeRows('Custinvd', { rpidnumber: job })).toHaveLength(1);
  });

  test('gets only one invoice with one charge, even if the office replies just "TRUE" and then changes the price', async () => {
    await device.simulateFault({ plain: true, about: 'Piano' });
    expect(await device.send()).toBe(true);
    const [{ cidid = '' } = {}] = await device.officeRows('Custinvd', { rpidnumber: job });
    await device.editOfficeRows('Custinvd', { cidid, cidrate: '144.00', cidvalue: '144.00' });
    expect(await device.send({ rpidnumber: job })).toBe(true);
    await expectOneInvoiceWith('Piano');
  });

  test('gets one invoice for its first charge and those that the office adds for a type of job', async () => {
    await setCurrentRemoval(job);
    fillInNextForm({ jtcJobType: 'LOCAL' });
    await addJTC();
    await expectOneInvoiceWith('Local move', 'Piano');
  });
});
