import type { Diary } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { formatReceipt } from '#forms/reports/sections/formatReceipt';
import { describePayment } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

/** The receipt of a payment, or an empty text for all other diary entries. */
const receiptText = ({ ddtype, dddebrief }: Diary) =>
  ddtype.toLowerCase() === 'payment' ? formatReceipt(dddebrief) : '';

/** A table of diary entries. Under each payment, its receipt is printed. */
export const reportDiaryTemplate = (entries: readonly Diary[], settings: ReportSettings) =>
  reportTable<Diary>(
    [
      { title: 'Description', cell: describePayment },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment }) => translate(ddcomment) },
      { title: 'Date', className: 'day', cell: ({ dddateiso }) => displayDate(settings, dddateiso) },
      { title: 'Time', className: 'figure', cell: ({ ddtime }) => measures.displayTime(ddtime) },
    ],
    [{ rows: entries }],
    { beneath: receiptText, rowClass: (entry) => receiptText(entry) && 'reportAbove' },
  );
