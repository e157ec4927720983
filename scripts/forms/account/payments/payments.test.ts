import { expect, test } from 'vitest';
import { fromDebrief, toDebrief } from '#records/account/paymentReceipt';
import { portalAddress } from './portal';

test('a receipt reads back as it was entered, whatever its comment holds, but for the card number', () => {
  const receipt = {
    ...fromDebrief(),
    receiptClient: 'Amount: 3',
    receiptAmount: '120.50',
    receiptExpMM: '04',
    receiptExpYY: '29',
    receiptComments: 'Amount: 5\n\nOther Comments:\n  Credit Card Exp: 1/2',
  };
  const debrief = toDebrief({ ...receipt, receiptCardNumber: '4111 1111 1111 0042' });
  expect(debrief).not.toContain('4111');
  expect(fromDebrief(debrief)).toEqual({ ...receipt, receiptCardNumber: '0042' });
});

test('the portal opens at a web address only, and its values can add no key', () => {
  expect(portalAddress('https://pay.example', 'R 1', '7&x=1')).toBe(
    'https://pay.example/ProcessWPayment?default_job.jonumber=R%201&default_trinvoicenumber.value=7%26x%3D1',
  );
  expect(portalAddress('javascript:alert(1)//', 'R1')).toBeUndefined();
});
