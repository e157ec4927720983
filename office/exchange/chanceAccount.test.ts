import { expect, vi } from 'vitest';
import { fillsIn } from '#core/toolkit/editor/fillsIn.fixture';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import * as actionSheet from '#core/view/layers/actionSheet';
import type { Diary } from '#database/rows';
import { account, load } from '#forms/account/accountList';
import { addCharges } from '#forms/account/lines/addLines';
import { editCharge, editCost } from '#forms/account/lines/lineEditor';
import { refreshJob } from '#forms/account/office/refreshJob';
import { addReceipt } from '#forms/account/payments/receipt';
import { costs } from '#records/account/costs';
import { custinvd } from '#records/account/custinvd';
import { dueOf } from '#records/account/invoiceTotals';
import { paidOf } from '#records/account/paid';
import { fromDebrief } from '#records/account/paymentReceipt';
import { openInvoices, paymentsOf } from '#records/account/payments';
import { code } from '#records/codes/code';
import { current } from '#session/current';
import { amount, cents, sum } from '#values/money';
import { device } from './bothPhones';
import type { Dice } from './phone';
import { expectAgreed, JOB, nothingWaits, onEachPhone, pick, playWork } from './workByChance';

/** The rate is without its tax, and the tax in percent. */
interface Price {
  rate: string;
  qty: string;
  tax: string;
}

const prices = new Map<string, Price>();
const paid = new Map<string, string>();
let count = 0;

function forget(): void {
  prices.clear();
  paid.clear();
  count = 0;
}

function worthOf({ rate, qty, tax }: Price): string {
  const net = cents(amount(rate).times(qty));
  return cents(sum([net, cents(amount(net).times(tax).div(100))]));
}

const textsOf = () => [...prices].map(([name, price]) => `${name}: ${price.qty} cost ${worthOf(price)}`).sort();

/**
 * JS sets the prices, and KB counts: of two who change the same cell, one is believed. Each figure is a new one, for who types
 * what stood there before has said nothing.
 */
function typed(): Partial<Price> {
  const figure = 20 + ++count;
  return current.sync.username === 'JS' ? { rate: `${figure}.33` } : { qty: String(figure) };
}

async function openAccount(): Promise<void> {
  Object.assign(account, { job: JOB, isCosting: false, currentGroup: '' });
  await load();
  account.currentGroup = account.invoices[0]?.ciinv ?? '';
}

async function askForPrices(): Promise<void> {
  await openAccount();
  await refreshJob({ isDue: true });
}

const work = {
  crew: {
    async charge(dice: Dice) {
      await openAccount();
      const product = pick(dice, await code.get({ type: 'Remprod' }))!;
      const before = new Set((await custinvd.get({ rpidnumber: JOB })).map(({ tableID }) => tableID));
      vi.spyOn(globalLookup, 'pickMany').mockResolvedValueOnce({ rows: [product] } as never);
      await addCharges();
      const added = (await custinvd.get({ rpidnumber: JOB })).find(({ tableID }) => !before.has(tableID))!;
      const ciddesc = `#${++count}`;
      fillsIn({ ciddesc });
      await editCharge(added.tableID);
      prices.set(ciddesc, { rate: product.ccost, qty: '1', tax: product.ctax === 'VAT' ? '20' : '0' });
      return `charges ${ciddesc}, ${product.cdesc}`;
    },
    async edit(dice: Dice) {
      await openAccount();
      // What has no price yet gets the office's.
      const priced = (await custinvd.get({ rpidnumber: JOB })).filter((row) => row.cidrate && prices.has(row.ciddesc));
      const line = pick(dice, priced);
      if (!line) return undefined;
      const price = prices.get(line.ciddesc)!;
      const { rate, qty } = typed();
      fillsIn(rate ? { cidrate: rate } : { cidqty: qty! });
      await editCharge(line.tableID);
      prices.set(line.ciddesc, { ...price, ...(rate ? { rate } : { qty: qty! }) });
      return `types ${rate ? `the rate ${rate}` : `the quantity ${qty}`} for ${line.ciddesc}`;
    },
    async price() {
      await askForPrices();
      return 'asks for prices';
    },
    async pay(dice: Dice) {
      const commentOf = ({ dddebrief = '' }) => fromDebrief(dddebrief).receiptComments;
      const all = await paymentsOf(JOB);
      const own = all.filter((payment) => commentOf(payment).startsWith(current.sync.username));
      const earlier = dice(3) ? undefined : pick(dice, own);
      const name = earlier ? commentOf(earlier) : `${current.sync.username} ${++count}`;
      const isWanted = (choice: object) => (choice as { payment?: Diary }).payment?.tableID === earlier?.tableID;
      vi.spyOn(actionSheet, 'choose').mockImplementation(
        async (choices) => (choices as object[]).find(isWanted) as never,
      );
      const receiptAmount = cents(10 * (1 + dice(50)));
      const receiptClient = pick(dice, ['Mr Tom Okafor', 'Ann Lee'])!;
      fillsIn({ receiptAmount, ...(!earlier && { receiptClient, receiptComments: name }) });
      await addReceipt(JOB);
      paid.set(name, receiptAmount);
      return `${earlier ? 'corrects' : 'takes'} payment ${name}: ${receiptAmount}`;
    },
  },
  last: () => onEachPhone(askForPrices),
  async end() {
    const there = await device.rows('Custinvd', { rpidnumber: JOB });
    const charged = there.filter(({ ciddesc }) => prices.has(ciddesc!));
    expect(charged.map((row) => `${row.ciddesc}: ${row.cidqty} cost ${cents(row.cidvalue)}`).sort()).toEqual(textsOf());
    const taken = (await device.rows('Diary', { rpidnumber: JOB, ddtype: 'Payment' })).map(({ dddebrief }) =>
      fromDebrief(dddebrief),
    );
    expect(taken.map((receipt) => [receipt.receiptComments, receipt.receiptAmount]).sort()).toEqual([...paid].sort());
    await expectAgreed('Custinvd', 'cidid', 'ciinv ciddesc cidqty cidrate cidratetax cidvalue cidtax gstcode');
    await expectAgreed('Custinvh', 'ciinv', 'cihname cihdeposit');
    const due = dueOf(there as never, cents(sum([...paid.values()])));
    await onEachPhone(async (name) => {
      const [charges, invoices] = await Promise.all([custinvd.get({ rpidnumber: JOB }), openInvoices(JOB)]);
      const numbers = invoices.map(({ ciinv }) => ciinv);
      expect(charges.filter(({ ciinv }) => !numbers.includes(ciinv))).toEqual([]);
      if (invoices.length)
        expect(cents(dueOf(charges, cents(sum(invoices.map(paidOf))))), `due, says ${name}`).toBe(cents(due));
    });
  },
};

playWork('charges and payments', { ...work, begin: forget });

playWork('charges on a job without an invoice', {
  ...work,
  async begin() {
    forget();
    for (const { cidid = '' } of await device.rows('Custinvd', { rpidnumber: JOB }))
      await device.edit('Custinvd', { cidid, deleted: 'Y' });
    await device.edit('Custinvh', { ciinv: '6003', deleted: 'Y' });
  },
});

playWork('costs', {
  async begin() {
    prices.clear();
    for (const row of await device.rows('Costs', { rpidnumber: JOB })) {
      const rate = sum([row.costspricerate!, `-${row.costspriceratetax}`]).toString();
      prices.set(row.costid!, { rate, qty: row.costsqtyest!, tax: '20' });
    }
  },
  crew: {
    async edit(dice) {
      const line = pick(dice, await costs.get({ rpidnumber: JOB }))!;
      const price = prices.get(line.costid)!;
      const { rate, qty } = typed();
      fillsIn(rate ? { costspricerate: rate } : { costsqtyest: qty! });
      await editCost(line.tableID);
      prices.set(line.costid, { ...price, ...(rate ? { rate } : { qty: qty! }) });
      return `types ${rate ? `the rate ${rate}` : `the quantity ${qty}`} for ${line.costsdesc} (${line.costid})`;
    },
  },
  office: {
    async correct(dice) {
      const { costid = '', costsdesc } = pick(dice, await device.rows('Costs', { rpidnumber: JOB }))!;
      if (!(await nothingWaits())) return undefined;
      const rate = { costspricerate: '12.00', costspriceratetax: '2.00' };
      await device.edit('Costs', { costid, ...rate, costsqtyest: '7', costspriceest: '84.00', costspricetax: '14.00' });
      prices.set(costid, { rate: '10', qty: '7', tax: '20' });
      return `corrects ${costsdesc} (${costid}): 7 at 10.00`;
    },
  },
  async end() {
    const there = await device.rows('Costs', { rpidnumber: JOB });
    expect(there.map((row) => `${row.costid}: ${row.costsqtyest} cost ${cents(row.costspriceest)}`).sort()).toEqual(
      textsOf(),
    );
    await expectAgreed('Costs', 'costid', 'costsqtyest costspricerate costspriceratetax costspriceest costspricetax');
  },
});
