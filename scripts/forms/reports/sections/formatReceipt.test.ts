import { expect, test } from 'vitest';
import { formatReceipt } from './formatReceipt';

test('a receipt prints only the last four digits of a card number, and leaves out blank fields', () => {
  const debrief =
    'Amount: 12345.00\r\nCredit Card No: 4111 1111 1111 1234\r\nCredit Card CCV: 987\r\nOther Comments:\n';
  expect(formatReceipt(debrief)).toBe('Amount: 12345.00\nCredit Card No: **** **** **** 1234');
  const cash = 'Payment Type: Cash\nCredit Card No: \nCredit Card Name: \nCredit Card Exp: /\nOther Comments:';
  expect(formatReceipt(cash)).toBe('Payment Type: Cash');
});
