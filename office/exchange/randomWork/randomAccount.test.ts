import { expect, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import type { Diary } from '#database/rows';
import { account, loadAccount } from '#forms/account/accountList';
import { addCharges } from '#forms/account/lines/addLines';
import { editCharge, editCost } from '#forms/account/lines/lineEditor';
import { refreshCharges } from '#forms/account/office/refreshCharges';
import { addReceipt } from '#forms/account/payments/receipt';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { amountDueOf } from '#records/account/invoiceTotals';
import { amountPaidOf } from '#records/account/paid';
import { parseReceipt } from '#records/account/paymentReceipt';
import { readOpenInvoices, readPayments } from '#records/account/payments';
import { code } from '#records/codes/code';
import { current } from '#session/current';
import { sum, toDecimal, toTwoDecimals } from '#values/money';
import { fillInNextChargeForm } from '../screens/chargeForm';
import type { Dice } from '../simulation';
import { device } from '../twoPhones/bothPhones';
import {
  expectPhonesMatchOffice,
  forEachPhone,
  hasNoPendingChanges,
  pickRandom,
  SMALL_JOB,
  testRandomWork,
} from './randomWork';

/** The rate is without its tax. */
interface Price {
  rate: string;
  qty: string;
  gstcode: string;
}

const prices = new Map<string, Price>();
const paid = new Map<string, string>();
let count = 0;

function forget(): void {
  prices.clear();
  paid.clear();
  count = 0;
}

function worthOf({ rate, qty, gstcode }: Price): string {
  const net = toTwoDecimals(toDecimal(rate).times(qty));
  return toTwoDecimals(sum([net, toTwoDecimals(toDecimal(net).times(gstcode === 'VAT' ? 0.2 : 0))]));
}

const textsOf = () => [...prices].map(([name, price]) => `${name}: ${price.qty} cost ${worthOf(price)}`).sort();

/**
 * JS sets the prices, and KB counts and picks the tax: of two who change the same cell, one is believed. Each figure is a new
 * one, for who types what stood there before has said nothing.
 */
function typed(dice: Dice): [keyof Price, string] {
  const figure = 20 + ++count;
  if (current.sync.username === 'JS') return ['rate', `${figure}.33`];
  return dice(2) ? ['qty', String(figure)] : ['gstcode', pickRandom(dice, ['VAT', 'ZERO'])!];
}

async function openAccount(): Promise<void> {
  Object.assign(account, { job: SMALL_JOB, isCosting: false, currentGroup: '' });
  await loadAccount();
  account.currentGroup = account.invoices[0]?.ciinv ?? '';
}

async function askForPrices(): Promise<void> {
  await openAccount();
  await refreshCharges({ isDue: true });
}

const work = {
  crew: {
    async charge(dice: Dice) {
      await openAccount();
      const product = pickRandom(dice, await code.get({ type: 'Remprod' }))!;
      const before = new Set((await custinvd.get({ rpidnumber: SMALL_JOB })).map(({ tableID }) => tableID));
      vi.spyOn(globalLookup, 'pickMany').mockResolvedValueOnce({ rows: [product] } as never);
      await addCharges();
      const added = (await custinvd.get({ rpidnumber: SMALL_JOB })).find(({ tableID }) => !before.has(tableID))!;
      const ciddesc = `#${++count}`;
      fillInNextForm({ ciddesc });
      await editCharge(added.tableID);
      prices.set(ciddesc, { rate: product.ccost, qty: '1', gstcode: product.ctax });
      return `charges ${ciddesc}, ${product.cdesc}`;
    },
    async edit(dice: Dice) {
      await openAccount();
      // What has no price yet gets the office's.
      const priced = (await custinvd.get({ rpidnumber: SMALL_JOB })).filter(
        (row) => row.cidrate && prices.has(row.ciddesc),
      );
      const line = pickRandom(dice, priced);
      if (!line) return undefined;
      const price = prices.get(line.ciddesc)!;
      const [what, text] = typed(dice);
      fillInNextChargeForm({ [{ rate: 'cidrate', qty: 'cidqty', gstcode: 'gstcode' }[what]]: text });
      await editCharge(line.tableID);
      prices.set(line.ciddesc, { ...price, [what]: text });
      return `enters ${what} ${text} for ${line.ciddesc}`;
    },
    async price() {
      await askForPrices();
      return 'asks for prices';
    },
    async pay(dice: Dice) {
      const commentOf = ({ dddebrief = '' }) => parseReceipt(dddebrief).receiptComments;
      const all = await readPayments(SMALL_JOB);
      const own = all.filter((payment) => commentOf(payment).startsWith(current.sync.username));
      const earlier = dice(3) ? undefined : pickRandom(dice, own);
      const name = earlier ? commentOf(earlier) : `${current.sync.username} ${++count}`;
      const isWanted = (choice: object) => (choice as { payment?: Diary }).payment?.tableID === earlier?.tableID;
      vi.spyOn(actionSheet, 'choose').mockImplementation(
        async (choices) => (choices as object[]).find(isWanted) as never,
      );
      const receiptAmount = toTwoDecimals(10 * (1 + dice(50)));
      const receiptClient = pickRandom(dice, ['Mr Tom Okafor', 'Ann Lee'])!;
      fillInNextForm({ receiptAmount, ...(!earlier && { receiptClient, receiptComments: name }) });
      await addReceipt(SMALL_JOB);
      paid.set(name, receiptAmount);
      return `${earlier ? 'corrects' : 'takes'} payment ${name}: ${receiptAmount}`;
    },
  },
  beforeLastSync: () => forEachPhone(askForPrices),
  async end() {
    const there = await device.officeRows('Custinvd', { rpidnumber: SMALL_JOB });
    const charged = there.filter(({ ciddesc }) => prices.has(ciddesc!));
    expect(charged.map((row) => `${row.ciddesc}: ${row.cidqty} cost ${toTwoDecimals(row.cidvalue)}`).sort()).toEqual(
      textsOf(),
    );
    const taken = (await device.officeRows('Diary', { rpidnumber: SMALL_JOB, ddtype: 'Payment' })).map(
      ({ dddebrief }) => parseReceipt(dddebrief),
    );
    expect(taken.map((receipt) => [receipt.receiptComments, receipt.receiptAmount]).sort()).toEqual([...paid].sort());
    await expectPhonesMatchOffice(
      'Custinvd',
      'cidid',
      'ciinv ciddesc cidqty cidrate cidratetax cidvalue cidtax gstcode',
    );
    await expectPhonesMatchOffice('Custinvh', 'ciinv', 'cihname cihdeposit');
    const due = amountDueOf(there as never, toTwoDecimals(sum([...paid.values()])));
    await forEachPhone(async (name) => {
      const [charges, invoices] = await Promise.all([
        custinvd.get({ rpidnumber: SMALL_JOB }),
        readOpenInvoices(SMALL_JOB),
      ]);
      const numbers = invoices.map(({ ciinv }) => ciinv);
      expect(charges.filter(({ ciinv }) => !numbers.includes(ciinv))).toEqual([]);
      if (invoices.length)
        expect(
          toTwoDecimals(amountDueOf(charges, toTwoDecimals(sum(invoices.map(amountPaidOf))))),
          `due, says ${name}`,
        ).toBe(toTwoDecimals(due));
    });
  },
};

testRandomWork('charges and payments', { ...work, begin: forget });

testRandomWork('charges on a job without an invoice', {
  ...work,
  async begin() {
    forget();
    for (const { cidid = '' } of await device.officeRows('Custinvd', { rpidnumber: SMALL_JOB }))
      await device.editOfficeRows('Custinvd', { cidid, deleted: 'Y' });
    await device.editOfficeRows('Custinvh', { ciinv: '6003', deleted: 'Y' });
  },
});

testRandomWork('costs', {
  async begin() {
    prices.clear();
    for (const row of await device.officeRows('Costs', { rpidnumber: SMALL_JOB })) {
      const rate = sum([row.costspricerate!, `-${row.costspriceratetax}`]).toString();
      prices.set(row.costid!, { rate, qty: row.costsqtyest!, gstcode: 'VAT' });
    }
  },
  crew: {
    async edit(dice) {
      const line = pickRandom(dice, await costs.get({ rpidnumber: SMALL_JOB }))!;
      const price = prices.get(line.costid)!;
      const [what, text] = typed(dice);
      fillInNextChargeForm({ [{ rate: 'costspricerate', qty: 'costsqtyest', gstcode: 'gstcode' }[what]]: text });
      await editCost(line.tableID);
      prices.set(line.costid, { ...price, [what]: text });
      return `enters ${what} ${text} for ${line.costsdesc} (${line.costid})`;
    },
  },
  office: {
    async correct(dice) {
      const { costid = '', costsdesc } = pickRandom(dice, await device.officeRows('Costs', { rpidnumber: SMALL_JOB }))!;
      if (!(await hasNoPendingChanges())) return undefined;
      const tax = { gstcode: 'VAT', costspricetaxrate: '20', costspriceratetax: '2.00', costspricetax: '14.00' };
      await device.editOfficeRows('Costs', {
        costid,
        ...tax,
        costspricerate: '12.00',
        costsqtyest: '7',
        costspriceest: '84.00',
      });
      prices.set(costid, { rate: '10', qty: '7', gstcode: 'VAT' });
      return `corrects ${costsdesc} (${costid}): 7 at 10.00`;
    },
  },
  async end() {
    const there = await device.officeRows('Costs', { rpidnumber: SMALL_JOB });
    expect(
      there.map((row) => `${row.costid}: ${row.costsqtyest} cost ${toTwoDecimals(row.costspriceest)}`).sort(),
    ).toEqual(textsOf());
    await expectPhonesMatchOffice(
      'Costs',
      'costid',
      'costsqtyest costspricerate costspriceratetax costspriceest costspricetax',
    );
  },
});
