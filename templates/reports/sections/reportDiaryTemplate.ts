import type { Diary } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { formatReceipt } from '#forms/reports/sections/formatReceipt';
import { describePayment } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const payment = ({ ddtype, dddebrief }: Diary) => (ddtype.toLowerCase() === 'payment' ? formatReceipt(dddebrief) : '');

export const reportDiaryTemplate = (rows: readonly Diary[], settings: ReportSettings) =>
  reportTable<Diary>(
    [
      { title: 'Description', cell: describePayment },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment }) => translate(ddcomment) },
      { title: 'Date', className: 'day', cell: ({ dddateiso }) => displayDate(settings, dddateiso) },
      { title: 'Time', className: 'figure', cell: ({ ddtime }) => measures.displayTime(ddtime) },
    ],
    [{ rows }],
    { beneath: payment, rowClass: (entry) => payment(entry) && 'reportAbove' },
  );
