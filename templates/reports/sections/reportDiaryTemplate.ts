import type { Diary } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { printedDebrief } from '#forms/reports/sections/printedDebrief';
import { paymentText } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const payment = ({ ddtype, dddebrief }: Diary) => (ddtype.toLowerCase() === 'payment' ? printedDebrief(dddebrief) : '');

export const reportDiaryTemplate = (rows: readonly Diary[], settings: ReportSettings) =>
  reportTable<Diary>(
    [
      { title: 'Description', cell: paymentText },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment }) => translate(ddcomment) },
      { title: 'Date', look: 'day', cell: ({ dddateiso }) => displayDate(settings, dddateiso) },
      { title: 'Time', look: 'figure', cell: ({ ddtime }) => measures.clock(ddtime) },
    ],
    [{ rows }],
    { beneath: payment, look: (entry) => payment(entry) && 'reportAbove' },
  );
