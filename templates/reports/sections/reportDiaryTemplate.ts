import type { DiaryEntry } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { formatReceipt } from '#forms/reports/sections/formatReceipt';
import { describeDiaryEntry } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const receiptText = ({ ddtype: type, dddebrief: receipt }: DiaryEntry) =>
  type.toLowerCase() === 'payment' ? formatReceipt(receipt) : '';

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
