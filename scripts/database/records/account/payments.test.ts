import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { storage } from '#device/storage';
import { fillCodes } from '#session/codes.fixture';
import { current } from '#session/current';
import { blankRow, type ReferenceRow } from '#session/rows';
import { amountPaidOf } from './paid';
import { readOpenInvoices, readPayments } from './payments';

const addPayment = (rpidnumber: string, amount: string, ddid = '') =>
  database.save('Diary', { rpidnumber, ddid, ddtype: 'Payment', dddebrief: `Amount: ${amount}` });

async function addInvoices(...invoices: [charged: string, deposit?: string, name?: string][]) {
  for (const [index, [cidvalue, cihdeposit = '', cihname = '']] of invoices.entries()) {
    const row = { rpidnumber: 'R1', ciinv: String(index + 1) };
    await database.save('Custinvh', { ...row, cihname, cihdeposit, cihupdated: 'N' }, { bypass: true });
    await database.save('Custinvd', { ...row, cidvalue }, { bypass: true });
  }
}

const readPaidAmounts = async () => (await readOpenInvoices('R1')).map(amountPaidOf);

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

test('a payment that isn’t sent yet counts on the invoices of its job, in their order', async () => {
  await addPayment('R1', '100.00', '7');
  await addPayment('R1', '400.00');
  await addPayment('R1', '50.00');
  await addPayment('R2', '999.00');
  await addInvoices(['300.00', '100.00'], ['1000.00']);
  expect(await readPaidAmounts()).toEqual(['300.00', '250.00']);
  expect(await readPayments('R1')).toHaveLength(3);
});

test('a payment counts first on the invoice in the payer’s name, also beside earlier payments', async () => {
  const payFrom = (name: string, amount: string, ddid = '') =>
    addPayment('R1', `${amount}\nReceived From: ${name}`, ddid);
  await payFrom('Employer Ltd', '1000.00', '7');
  await addInvoices(['2400.00', '1000.00', 'Employer Ltd'], ['600.00', '', 'Moreau/Mr Luc']);
  expect(await readPaidAmounts()).toEqual(['1000.00', '']);
  await payFrom('Mr Luc Moreau', '700.00');
  expect(await readPaidAmounts()).toEqual(['1100.00', '600.00']);
});

test.each([
  ['1300.00', '1,300.00', '1300.00'],
  ['1,300.00', '1200.00', '1200.00'],
  ['', '1300.00<br />', '1300.00'],
  ['1.300', '1.300', '1300.00'],
])('a payment that version 1.0 has booked with "%s" counts once as "%s"', async (bookedAmount, amount, paid) => {
  fillCodes([blankRow<ReferenceRow>({ ctype: 'Setting', ccode: 'decimalseparator', cvalue: 'COMMA' })]);
  storage.set(`booked/${current.sync.username}/R1`, JSON.stringify(['1300.00', [['7', bookedAmount]]]));
  await addPayment('R1', amount, '7');
  await addInvoices(['5000.00', '1300.00']);
  expect(await readPaidAmounts()).toEqual([paid]);
});

test('the amount of a payment that the office has prepared without one counts, even if a deposit was paid before', async () => {
  await addPayment('R1', '', '7');
  await addInvoices(['5000.00', '500.00']);
  expect(await readPaidAmounts()).toEqual(['500.00']);
  const [payment] = await readPayments('R1');
  await database.save('Diary', { tableID: payment!.tableID, dddebrief: 'Amount: 300.00' });
  expect(await readPaidAmounts()).toEqual(['800.00']);
});
