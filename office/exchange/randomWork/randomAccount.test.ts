/*
 * Random actions on two phones are checked against a record of what was typed. Whenever an action
 * changes a price or payment, it also notes the expected value in a map that both phones share. At
 * the end, the office's rows are compared with these maps, then the phones' rows with the
 * office's, and for charges also the amount due. The expected totals are calculated here from
 * rate, quantity and tax, independently of the app.
 */
import { expect, vi } from 'vitest';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import type { DiaryEntry } from '#database/rows';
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
import { type Dice, pickRandom } from '../dice';
import { fillInNextChargeForm } from '../screens/chargeForm';
import { device } from '../twoPhones/bothPhones';
import { expectPhonesMatchOffice, forEachPhone, hasNoPendingChanges, testRandomWork } from './randomWork';
import { openAccount, SMALL_JOB } from './smallJob';

/*
 * Two colleagues charge services and take payments on the same job. In the end, every total must fit its quantity,
 * price and tax, and both phones must show the same amount due.
 */

interface EnteredPrice {
  /** The price of one, without tax. */
  rate: string;
  quantity: string;
  /**
   * "VAT" adds 20 %, and any other code adds nothing.
   */
  taxCode: string;
}

/** By the description of a charge, or the office's key of a cost. */
const expectedPrices = new Map<string, EnteredPrice>();
/** The amounts, by the comments of the payments. */
const expectedPayments = new Map<string, string>();
/**
 * Numbers the charges, payments and edits together, so that no name or typed number occurs twice
 * within a run.
 */
let count = 0;

/**
 * The maps live as long as this module, so each run has to begin without the entries of the run
 * before.
 */
function forgetEntries(): void {
  expectedPrices.clear();
  expectedPayments.clear();
  count = 0;
}

/**
 * The net total is rounded before the tax is calculated from it, and the tax is rounded before
 * both are added. For example, 7 at 10 with "VAT" give 70.00 and 14.00, so 84.00.
 */
function calculateTotal({ rate, quantity, taxCode }: EnteredPrice): string {
  const netTotal = toTwoDecimals(toDecimal(rate).times(quantity));
  const tax = toTwoDecimals(toDecimal(netTotal).times(taxCode === 'VAT' ? 0.2 : 0));
  return toTwoDecimals(sum([netTotal, tax]));
}

/**
 * Sorted, because the office's rows may come in another order than the entries were made.
 */
const describeExpectedPrices = () =>
  [...expectedPrices].map(([name, price]) => `${name}: ${price.quantity} cost ${calculateTotal(price)}`).sort();

/**
 * JS enters the rate, and KB the quantity or the tax, because only one of two different values could be stored. Each
 * number is a new one. Otherwise the form would save no change.
 */
function drawEdit(dice: Dice): [part: keyof EnteredPrice, text: string] {
  // If the count was 0, this gives 21, which is typed as the rate 21.33 or the quantity 21.
  const newNumber = 20 + ++count;
  if (current.sync.username === 'JS') return ['rate', `${newNumber}.33`];
  return dice(2) ? ['quantity', String(newNumber)] : ['taxCode', pickRandom(dice, ['VAT', 'ZERO'])!];
}

async function requestPrices(): Promise<void> {
  await openAccount();
  await refreshCharges({ isDue: true });
}

const chargesAndPayments = {
  crew: {
    async addCharge(dice: Dice) {
      await openAccount();
      const product = pickRandom(dice, await code.get({ type: 'Remprod' }))!;
      // `addCharges` does not tell which row it has added, so the new charge is found by comparing
      // the IDs before and after.
      const idsBefore = new Set((await custinvd.get({ rpidnumber: SMALL_JOB })).map(({ tableID }) => tableID));
      vi.spyOn(globalLookup, 'pickMany').mockResolvedValueOnce({ rows: [product] } as never);
      await addCharges();
      const charge = (await custinvd.get({ rpidnumber: SMALL_JOB })).find(({ tableID }) => !idsBefore.has(tableID))!;
      // The description is the key of the expected price. Two charges of the same product would
      // otherwise have the same name and overwrite each other's entry.
      const ciddesc = `#${++count}`;
      fillInNextForm({ ciddesc });
      await editCharge(charge.tableID);
      expectedPrices.set(ciddesc, { rate: product.ccost, quantity: '1', taxCode: product.ctax });
      return `charges ${ciddesc}, ${product.cdesc}`;
    },
    async changeCharge(dice: Dice) {
      await openAccount();
      // A charge without a price is left out, because the office will calculate its price.
      const charges = (await custinvd.get({ rpidnumber: SMALL_JOB })).filter(
        (row) => row.cidrate && expectedPrices.has(row.ciddesc),
      );
      // Only charges that were added during the test are in the list, so there is none until
      // `addCharge` has run.
      const charge = pickRandom(dice, charges);
      if (!charge) return undefined;
      const price = expectedPrices.get(charge.ciddesc)!;
      const [part, text] = drawEdit(dice);
      fillInNextChargeForm({ [{ rate: 'cidrate', quantity: 'cidqty', taxCode: 'gstcode' }[part]]: text });
      await editCharge(charge.tableID);
      // Only the entered part is replaced. If JS changes the rate and KB the quantity, the
      // expected price contains both, and so must the stored charge after the exchange.
      expectedPrices.set(charge.ciddesc, { ...price, [part]: text });
      return `enters ${part} ${text} for ${charge.ciddesc}`;
    },
    async askForPrices() {
      await requestPrices();
      return 'asks for prices';
    },
    async takePayment(dice: Dice) {
      const commentOf = ({ dddebrief = '' }) => parseReceipt(dddebrief).receiptComments;
      const allPayments = await readPayments(SMALL_JOB);
      // The comments of new payments begin with the user's name, as in "JS 4". This way, people
      // correct only their own payments, and no amount depends on who was later.
      const ownPayments = allPayments.filter((payment) => commentOf(payment).startsWith(current.sync.username));
      // A correction is tried if the dice give 0. If this person has taken no payment yet, it
      // becomes a new one after all.
      const earlierPayment = dice(3) ? undefined : pickRandom(dice, ownPayments);
      const name = earlierPayment ? commentOf(earlierPayment) : `${current.sync.username} ${++count}`;
      // The app asks which payment to edit. The choice without a payment is a new one.
      const isWanted = (choice: object) =>
        (choice as { payment?: DiaryEntry }).payment?.tableID === earlierPayment?.tableID;
      // For a new payment, `earlierPayment` is undefined, and so is the payment of the wanted
      // choice, so the comparison of their IDs finds it.
      vi.spyOn(actionSheet, 'showActionSheet').mockImplementation(
        async (choices) => (choices as object[]).find(isWanted) as never,
      );
      const receiptAmount = toTwoDecimals(10 * (1 + dice(50)));
      const receiptClient = pickRandom(dice, ['Mr Tom Okafor', 'Ann Lee'])!;
      // A correction fills in the amount only. The comment has to stay, because it is the name
      // under which the payment is expected.
      fillInNextForm({ receiptAmount, ...(!earlierPayment && { receiptClient, receiptComments: name }) });
      await addReceipt(SMALL_JOB);
      // Replaces the earlier amount if this was a correction, so a payment counts once in the sum.
      expectedPayments.set(name, receiptAmount);
      return `${earlierPayment ? 'corrects' : 'takes'} payment ${name}: ${receiptAmount}`;
    },
  },
  beforeLastSync: () => forEachPhone(requestPrices),
  async end() {
    const officeCharges = await device.officeRows('Custinvd', { rpidnumber: SMALL_JOB });
    // The job's original charges have no expected price and are left out here, but they do count
    // in the amount due below.
    const addedCharges = officeCharges.filter(({ ciddesc }) => expectedPrices.has(ciddesc!));
    expect(
      addedCharges.map((row) => `${row.ciddesc}: ${row.cidqty} cost ${toTwoDecimals(row.cidvalue)}`).sort(),
    ).toEqual(describeExpectedPrices());
    const receipts = (await device.officeRows('Diary', { rpidnumber: SMALL_JOB, ddtype: 'Payment' })).map(
      ({ dddebrief }) => parseReceipt(dddebrief),
    );
    expect(receipts.map((receipt) => [receipt.receiptComments, receipt.receiptAmount]).sort()).toEqual(
      [...expectedPayments].sort(),
    );
    await expectPhonesMatchOffice(
      'Custinvd',
      'cidid',
      'ciinv ciddesc cidqty cidrate cidratetax cidvalue cidtax gstcode',
    );
    await expectPhonesMatchOffice('Custinvh', 'ciinv', 'cihname cihdeposit');
    // The typed amounts can serve as the paid sum, because the receipts at the office have just
    // been found equal to them.
    const amountDue = amountDueOf(officeCharges as never, toTwoDecimals(sum([...expectedPayments.values()])));
    await forEachPhone(async (name) => {
      const [charges, invoices] = await Promise.all([
        custinvd.get({ rpidnumber: SMALL_JOB }),
        readOpenInvoices(SMALL_JOB),
      ]);
      // Each charge is on an invoice. Otherwise nobody would see it.
      const invoiceNumbers = invoices.map(({ ciinv }) => ciinv);
      expect(charges.filter(({ ciinv }) => !invoiceNumbers.includes(ciinv))).toEqual([]);
      // Without an open invoice, there is no paid sum to read. The check before has then shown
      // that this phone has no charge either.
      if (invoices.length)
        expect(
          toTwoDecimals(amountDueOf(charges, toTwoDecimals(sum(invoices.map(amountPaidOf))))),
          `the amount due on the phone of ${name}`,
        ).toBe(toTwoDecimals(amountDue));
    });
  },
};

testRandomWork('charges and payments', { ...chargesAndPayments, begin: forgetEntries });

testRandomWork('charges and payments of a job that has no invoice yet', {
  ...chargesAndPayments,
  async begin() {
    forgetEntries();
    // The rows are marked as deleted and not removed, so that the phones can learn of it in an
    // exchange. The first new charge then finds no invoice to go on.
    for (const { cidid = '' } of await device.officeRows('Custinvd', { rpidnumber: SMALL_JOB }))
      await device.editOfficeRows('Custinvd', { cidid, deleted: 'Y' });
    await device.editOfficeRows('Custinvh', { ciinv: '6003', deleted: 'Y' });
  },
});

testRandomWork('costs', {
  async begin() {
    expectedPrices.clear();
    for (const row of await device.officeRows('Costs', { rpidnumber: SMALL_JOB })) {
      // The stored rate includes its tax, whereas the expected one does not. For example, 12.00
      // with 2.00 tax gives 10.
      const rate = sum([row.costspricerate!, `-${row.costspriceratetax}`]).toString();
      // The costs are known by the office's key, not by a description. All of them are expected to
      // start with the 20 % tax.
      expectedPrices.set(row.costid!, { rate, quantity: row.costsqtyest!, taxCode: 'VAT' });
    }
  },
  crew: {
    async changeCost(dice) {
      const line = pickRandom(dice, await costs.get({ rpidnumber: SMALL_JOB }))!;
      const price = expectedPrices.get(line.costid)!;
      const [part, text] = drawEdit(dice);
      // Translates the drawn part into the column of a cost. The names differ from those of a
      // charge, except for the tax code.
      fillInNextChargeForm({ [{ rate: 'costspricerate', quantity: 'costsqtyest', taxCode: 'gstcode' }[part]]: text });
      await editCost(line.tableID);
      expectedPrices.set(line.costid, { ...price, [part]: text });
      return `enters ${part} ${text} for ${line.costsdesc} (${line.costid})`;
    },
  },
  office: {
    async correctCost(dice) {
      const { costid = '', costsdesc } = pickRandom(dice, await device.officeRows('Costs', { rpidnumber: SMALL_JOB }))!;
      // An unsent change on a phone could still overwrite this correction, and the expected price
      // would then be uncertain. In that case nothing is done.
      if (!(await hasNoPendingChanges())) return undefined;
      // 7 at 10.00, with 20 % tax.
      const tax = { gstcode: 'VAT', costspricetaxrate: '20', costspriceratetax: '2.00', costspricetax: '14.00' };
      // The rate and the total are stored with tax: 7 times 12.00 is 84.00, of which 14.00 is tax.
      await device.editOfficeRows('Costs', {
        costid,
        ...tax,
        costspricerate: '12.00',
        costsqtyest: '7',
        costspriceest: '84.00',
      });
      // Replaces all three parts, because the office has set all of them. The rate is the one
      // without tax, from which `calculateTotal` gets the same 84.00.
      expectedPrices.set(costid, { rate: '10', quantity: '7', taxCode: 'VAT' });
      return `corrects ${costsdesc} (${costid}): 7 at 10.00`;
    },
  },
  async end() {
    const officeCosts = await device.officeRows('Costs', { rpidnumber: SMALL_JOB });
    // No row is filtered out here, as `begin` has entered all costs of the job. A cost that was
    // added or lost by mistake would therefore fail the test.
    expect(
      officeCosts.map((row) => `${row.costid}: ${row.costsqtyest} cost ${toTwoDecimals(row.costspriceest)}`).sort(),
    ).toEqual(describeExpectedPrices());
    await expectPhonesMatchOffice(
      'Costs',
      'costid',
      'costsqtyest costspricerate costspriceratetax costspriceest costspricetax',
    );
  },
});
