import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { paidOf } from './paid';
import { openInvoices, paymentsOf } from './payments';

const take = (rpidnumber: string, amount: string, bypass = false) =>
  diary.add({ rpidnumber, type: 'Payment', debrief: `Amount: ${amount}`, bypass });

/** Invoices by what is charged on them and what they say was paid: deposit, receipt. */
async function bill(
  ...invoices: [charged: string, deposit?: string, receipt?: string, status?: string, name?: string][]
) {
  for (const [
    place,
    [cidvalue, cihdeposit = '', cihreceipt = '', cihupdated = 'N', cihname = ''],
  ] of invoices.entries()) {
    const row = { rpidnumber: 'R1', ciinv: String(place + 1) };
    await database.save('Custinvh', { ...row, cihname, cihdeposit, cihreceipt, cihupdated }, { bypass: true });
    await database.save('Custinvd', { ...row, cidvalue }, { bypass: true });
  }
}

const paid = async () => (await openInvoices('R1')).map(paidOf);

beforeEach(async () => {
  await database.open();
  await database.openUser('KIM');
  await database.deleteData(true);
  fillCodes([]);
});

test('a payment that waits to be sent counts on the invoices of its job, in their order', async () => {
  await take('R1', '100.00', true);
  await take('R1', '400.00');
  await take('R1', '50.00');
  await take('R2', '999.00');
  await bill(['300.00', '100.00'], ['1000.00']);
  expect(await paid()).toEqual(['300.00', '250.00']);
  expect(await paymentsOf('R1')).toHaveLength(3);
});

test('what somebody has paid counts on the invoice in his name', async () => {
  await bill(['2400.00', '', '', 'N', 'Employer Ltd'], ['996.00', '', '', 'N', 'Moreau/Mr Luc']);
  await diary.add({ rpidnumber: 'R1', type: 'Payment', debrief: 'Received From: Mr Luc Moreau\nAmount: 996.00' });
  expect(await paid()).toEqual(['', '996.00']);
});
