import { beforeEach, expect, test } from 'vitest';
import { database } from '#database/database';
import type { Custinvh } from '#database/rows';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { blankRow } from '#session/rows';
import { isCorrectionWaiting, paidOf, paymentsOf, withPayments } from './payments';

const invoice = (ciinv: string, cells: Partial<Custinvh> = {}) => blankRow<Custinvh>({ ciinv, ...cells });
const lines = [
  { ciinv: '1', cidvalue: '300.00' },
  { ciinv: '2', cidvalue: '1000.00' },
];

const take = (rpidnumber: string, amount: string, bypass = false) =>
  diary.add({ rpidnumber, type: 'Payment', debrief: `Amount: ${amount}`, bypass });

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
  const paid = async (...invoices: Custinvh[]) => (await withPayments('R1', invoices, lines)).map(paidOf);
  expect(await paid(invoice('1', { cihdeposit: '100.00' }), invoice('2'))).toEqual(['300.00', '250.00']);
  expect(await paid(invoice('1', { cihdeposit: '5', cihreceipt: '20' }))).toEqual(['470.00']);
  expect(await paymentsOf('R1')).toHaveLength(3);
  expect(await paymentsOf('')).toEqual([]);
});

test.each([
  [true, 'Amount: 250', true],
  [true, undefined, false],
  [false, 'Amount: 250', false],
])(
  'that the office holds an earlier amount is known: payment sent %s, corrected to %s',
  async (isSent, dddebrief, waits) => {
    const [tableID = 0] = await take('R1', '200', isSent);
    if (dddebrief) await diary.save({ tableID, dddebrief });
    expect(await isCorrectionWaiting('R1')).toBe(waits);
  },
);
