import type { DiaryEntry } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { formatReceipt } from '#forms/reports/sections/formatReceipt';
import { describeDiaryEntry } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

/** Returns the receipt, if the diary entry is a payment. Returns an empty text for all other diary entries. */
const receiptText = ({ ddtype: type, dddebrief: receipt }: DiaryEntry) =>
  type.toLowerCase() === 'payment' ? formatReceipt(receipt) : '';

/**
 * Draws a table with the diary entries of a job for a report. Payments are diary entries, too. Below each payment, its
 * receipt is printed.
 */
export const reportDiaryTemplate = (entries: readonly DiaryEntry[], settings: ReportSettings) =>
  reportTable<DiaryEntry>(
    [
      { title: 'Description', cell: describeDiaryEntry },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment: comment }) => translate(comment) },
      { title: 'Date', className: 'day', cell: ({ dddateiso: date }) => displayDate(settings, date) },
      { title: 'Time', className: 'figure', cell: ({ ddtime: startTime }) => measures.displayTime(startTime) },
    ],
    [{ rows: entries }],
    { beneath: receiptText, rowClass: (entry) => receiptText(entry) && 'reportAbove' },
  );
