/*
 * Saves payments to a test database and checks which of them the receipt section loads.
 */
import { expect, test } from 'vitest';
import { database } from '#database/database';
import { fromDebrief, toDebrief } from '#records/account/paymentReceipt';
import { diary } from '#records/diary/diary';
import { fillCodes } from '#session/codes.fixture';
import { reportOf } from '../build/build';
import { receipt } from './diary';

test('a payment that was taken back stands on no receipt', async () => {
  await database.open();
  await database.openUser('KIM');
  fillCodes([]);
  for (const receiptAmount of ['120', '0', '0.50', '0.00', '']) {
    const dddebrief = toDebrief({ ...fromDebrief(), receiptAmount });
    await diary.save({ rpidnumber: 'R1', ddtype: 'Payment', dddebrief });
  }
  const read = async () =>
    receipt.load(await reportOf({ rp: 'R1' }, { isDiary: false, changed() {}, async email() {} }));
  const amounts = (await read())?.map(({ dddebrief }) => fromDebrief(dddebrief).receiptAmount);
  // Of the five payments, those of "0" and "0.00" are missing. The blank amount stays, because it
  // isn't a zero, and "120" comes back with two decimals.
  expect(amounts).toEqual(['120.00', '0.50', '']);
});
