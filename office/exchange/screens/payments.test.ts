import { describe, expect, test } from 'vitest';
import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { custinvd } from '#records/account/custinvd';
import { amountDueOf } from '#records/account/invoiceTotals';
import { amountPaidOf } from '#records/account/paid';
import { parseReceipt, serializeReceipt } from '#records/account/paymentReceipt';
import { readOpenInvoices } from '#records/account/payments';
import { diary } from '#records/diary/diary';
import { removal } from '#records/jobs/removal';
import { sum, toTwoDecimals } from '#values/money';
import type { OfficeRow } from '../../company/createRows';
import { addChair, startDeviceWithJobs } from '../testDevice';

/** Its invoice says 5760, and nothing is paid. */
const JOB = 'R10260';

const device = await startDeviceWithJobs(JOB);

const receipt = (receiptAmount: string) => serializeReceipt({ ...parseReceipt(), receiptUser: 'JS', receiptAmount });

const take = async (amount: string, rpidnumber = JOB): Promise<number> => {
  const [id] = await diary.add({ rpidnumber, type: 'Payment', debrief: receipt(amount) });
  return id!;
};

async function correct(tableID: number, amount: string): Promise<void> {
  await diary.save({ tableID, dddebrief: receipt(amount) });
}

/** What is still owed, as the invoices show it. */
async function amountDue(rp: string): Promise<string> {
  const [charges, invoices] = await Promise.all([custinvd.get({ rp }), readOpenInvoices(rp)]);
  return toTwoDecimals(amountDueOf(charges, toTwoDecimals(sum(invoices.map(amountPaidOf)))));
}

const paidIn = async (rpidnumber = JOB) =>
  (await device.officeRows('Custinvh', { rpidnumber })).map((row: OfficeRow) => Number(amountPaidOf(row as never)));

test.each(['No', 'Yes'])(
  'a payment counts once before, while and after it is sent; only sending: %s',
  async (sendOnly) => {
    const send = () => device.send({ rpidnumber: JOB, sendOnly });
    const first = await take('1000');
    expect(await amountDue(JOB)).toBe('4760.00');
    await device.simulateFault({ lose: true });
    expect(await send()).toBe(false);
    expect(await amountDue(JOB)).toBe('4760.00');
    for (let round = 0; round < 2; round++) {
      expect(await send()).toBe(true);
      expect(await amountDue(JOB)).toBe('4760.00');
    }
    await take('60');
    await correct(first, '700');
    expect(await amountDue(JOB)).toBe('5000.00');
    expect(await send()).toBe(true);
    expect(await amountDue(JOB)).toBe('5000.00');
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    expect(await amountDue(JOB)).toBe('5000.00');
    expect(await paidIn()).toEqual([760]);
  },
);

test('a payment that is corrected before this phone hears of its booking counts as corrected', async () => {
  const payment = await take('1000');
  expect(await device.send({ rpidnumber: JOB, sendOnly: 'Yes' })).toBe(true);
  await correct(payment, '800');
  await correct(payment, '700');
  expect((await sync.sendRequest({ rpidnumber: JOB, silent: true, userDriven: true }, 'alone')).outcome).toBe('done');
  expect(await paidIn()).toEqual([1000]);
  for (let round = 0; round < 2; round++) {
    expect(await amountDue(JOB)).toBe('5060.00');
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  expect(await paidIn()).toEqual([700]);
});

test('what was paid on a new job stays paid with its first sync, also before anything was charged', async () => {
  const rnumber = '999999';
  const [tableID] = await database.save('Removal', { rnumber, rnum: rnumber, rlast: 'Moreau' });
  await addChair('u-1', { rpidnumber: rnumber });
  await take('200', rnumber);
  const numberNow = async () => (await removal.getByTid(tableID))[0]!.rnumber;
  expect(await device.send()).toBe(true);
  await device.send();
  const job = await numberNow();
  const invoice = { rpidnumber: job, ciinv: `ZZZZZ${job}` };
  await database.save('Custinvh', { ...invoice, cihupdated: 'N' });
  await database.save('Custinvd', { ...invoice, ciddesc: 'Move', cidqty: '1', cidrate: '500', cidvalue: '500' });
  await take('50', job);
  for (let round = 0; round < 3; round++) {
    expect([await amountDue(job), (await readOpenInvoices(job)).map(amountPaidOf)]).toEqual(['250.00', ['250.00']]);
    expect(await device.send({ rpidnumber: job })).toBe(true);
  }
  expect(await paidIn(job)).toEqual([250]);
});

test('of two invoices that are all paid none is demanded again', async () => {
  const second = { ciinv: '6009', rpidnumber: JOB };
  await device.editOfficeRows('Custinvh', { ...second, cihupdated: 'N' });
  await device.editOfficeRows('Custinvd', { ...second, cidid: '90009', cidvalue: '600' });
  expect(await device.send({ rpidnumber: JOB })).toBe(true);
  await take(await amountDue(JOB));
  for (let round = 0; round < 3; round++) {
    expect(await amountDue(JOB)).toBe('0.00');
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
  }
  expect((await paidIn()).sort()).toEqual([5760, 600].sort());
});

describe('what a colleague has taken', () => {
  const theirs = { ddid: '90007', rpidnumber: JOB, ddtype: 'Payment' };
  const takes = (amount: string) => device.editOfficeRows('Diary', { ...theirs, dddebrief: receipt(amount) });
  const books = (cihdeposit: string) => device.editOfficeRows('Custinvh', { ciinv: '6002', cihdeposit });
  const dueAfter = async (...news: Promise<unknown>[]) => {
    await Promise.all(news);
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    return amountDue(JOB);
  };

  test('counts at once, also when he corrects it, and once when the office has booked it', async () => {
    expect(await dueAfter(books('500'))).toBe('5260.00');
    expect(await dueAfter(takes('300'))).toBe('4960.00');
    expect(await dueAfter(books('800'))).toBe('4960.00');
    expect(await dueAfter(takes('200'))).toBe('5060.00');
    expect(await dueAfter(books('700'))).toBe('5060.00');
    expect(await dueAfter(takes('250'), books('750'))).toBe('5010.00');
  });

  test.each([
    ['the deposit', { ciinv: '6002' }, '4960.00'],
    ['an invoice that is paid and closed', { ciinv: '6009', rpidnumber: JOB, cihupdated: 'Y' }, '5460.00'],
  ])('counts beside %s where nobody has opened the account before', async (_, invoice, due) => {
    await device.editOfficeRows('Custinvh', { ...invoice, cihdeposit: '500' });
    expect(await device.send({ rpidnumber: JOB })).toBe(true);
    expect(await dueAfter(takes('300'))).toBe(due);
  });

  test('counts once when two have entered it and the office books it once', async () => {
    const twice = device.editOfficeRows('Diary', { ...theirs, ddid: '90008', dddebrief: receipt('300') });
    expect(await dueAfter(takes('300'), twice)).toBe('5160.00');
    expect(await dueAfter(books('300'))).toBe('5460.00');
    await database.deleteData(true);
    expect(await dueAfter()).toBe('5460.00');
  });

  test('counts on a phone that has not had the job before', async () => {
    await database.deleteData(true);
    expect(await dueAfter(takes('300'))).toBe('5460.00');
    expect(await dueAfter(books('300'))).toBe('5460.00');
  });
});
