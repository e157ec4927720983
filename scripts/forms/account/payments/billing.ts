import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import type { Job } from '#database/rows';
import { lastFourDigits } from '#records/account/paymentReceipt';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { digitsField, expiryFields, payMethodField } from './cardFields';

type BillingDetails = Job & { receiptExpMM: string; receiptExpYY: string };

/** Only the last four digits of a card number are ever saved, and its expiry date not at all. */
export async function editBilling(number: string): Promise<void> {
  const [job] = await removal.getByRp(number);
  if (!job) return;
  await dynamicModal.open<BillingDetails>({
    title: 'Billing Details',
    item: { ...job, rcardno: lastFourDigits(job.rcardno) },
    values: [
      { text: 'Name', value: 'rbillname', group: 'Customer' },
      { text: 'Add Line 1', value: 'rbilladd1', groupClass: 'hideable' },
      { text: 'Add Line 2', value: 'rbilladd2', groupClass: 'hideable' },
      { text: 'Suburb', value: 'rbillsub', groupClass: 'hideable' },
      { text: 'Postcode', value: 'rbillpost', groupClass: 'hideable' },
      { text: 'Email', value: 'rbillemail', type: 'email', groupClass: 'hideable' },
      { text: 'Contact', value: 'rbillattn' },
      {
        text: 'Type',
        value: 'rbillcollection',
        group: 'Details',
        desc: 'Account Type',
        disabled: true,
        lookup: { filter: 'Pay Codes', column: 'ccode', line: 'cdesc' },
      },
      { text: 'Order', value: 'rorder' },
      { text: 'Type', value: 'rcardtype', group: 'Card Details', ...payMethodField },
      { text: 'Card Name', value: 'rcardname' },
      { text: 'Card Number', value: 'rcardno', ...digitsField },
      { ...expiryFields.receiptExpMM, value: 'receiptExpMM' },
      { ...expiryFields.receiptExpYY, value: 'receiptExpYY' },
    ],
    preSave: ({ receiptExpMM: _month, receiptExpYY: _year, ...row }) => ({
      ...row,
      rcardno: lastFourDigits(row.rcardno),
    }),
    async saveOverride(row, _item, changedColumns) {
      const enteredValues = Object.fromEntries(
        changedColumns.filter((column) => column in row).map((column) => [column, row[column]]),
      );
      // If the office or a colleague has stored the whole card number, shorten it as well.
      const [storedJob = job] = await removal.getByRp(number);
      const { rcardno: storedCardNumber } = storedJob;
      const cardNumber = lastFourDigits(storedCardNumber);
      const isTooLong = cardNumber !== storedCardNumber;
      const changes = { ...(isTooLong && { rcardno: cardNumber }), ...enteredValues };
      if (!Object.keys(changes).length) return;
      await removal.save({ ...changes, tableID: job.tableID });
      await setCurrentRemoval(number);
    },
  });
}
