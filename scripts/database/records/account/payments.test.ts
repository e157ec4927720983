import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { fillCodes } from '#session/codes.fixture';
import { amountPaidOf } from './paid';
import { readOpenInvoices, readPayments } from './payments';

const take = (rpidnumber: string, amount: string, ddid = '') =>
  database.save('Diary', { rpidnumber, ddid, ddtype: 'Payment', dddebrief: `Amount: ${amount}` });

/** Invoices by what is charged on them, what they say was paid, and in whose name they are. */
async function bill(...invoices: [charged: string, deposit?: string, name?: string][]) {
  for (const [place, [cidvalue, cihdeposit = '', cihname = '']] of invoices.entries()) {
    const row = { rpidnumber: 'R1', ciinv: String(place + 1) };
    await database.save('Custinvh', { ...row, cihname, cihdeposit, cihupdated: 'N' }, { bypass: true });
    await database.save('Custinvd', { ...row, cidvalue }, { bypass: true });
  }
}

const paid = async () => (await readOpenInvoices('R1')).map(amountPaidOf);

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

test('a payment that waits to be sent counts on the invoices of its job, in their order', async () => {
  await take('R1', '100.00', '7');
  await take('R1', '400.00');
  await take('R1', '50.00');
  await take('R2', '999.00');
  await bill(['300.00', '100.00'], ['1000.00']);
  expect(await paid()).toEqual(['300.00', '250.00']);
  expect(await readPayments('R1')).toHaveLength(3);
});

test('what somebody has paid counts first on the invoice in his name, also beside what the office has booked', async () => {
  const from = (name: string, amount: string, ddid = '') => take('R1', `${amount}\nReceived From: ${name}`, ddid);
  await from('Employer Ltd', '1000.00', '7');
  await bill(['2400.00', '1000.00', 'Employer Ltd'], ['600.00', '', 'Moreau/Mr Luc']);
  expect(await paid()).toEqual(['1000.00', '']);
  await from('Mr Luc Moreau', '700.00');
  expect(await paid()).toEqual(['1100.00', '600.00']);
});
