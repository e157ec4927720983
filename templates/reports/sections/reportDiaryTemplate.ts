import { html, nothing } from 'lit';
import type { Diary } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { printedDebrief } from '#forms/reports/sections/printedDebrief';
import { fromDebrief, paymentText } from '#records/account/paymentReceipt';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { cents, sum } from '#values/money';
import { reportFields } from '../reportFields';
import { reportTable } from './reportTable';

const payment = ({ ddtype, dddebrief }: Diary) => (ddtype.toLowerCase() === 'payment' ? printedDebrief(dddebrief) : '');

function sumOfPayments(rows: readonly Diary[]) {
  const amounts = rows.filter(payment).map(({ dddebrief }) => fromDebrief(dddebrief).receiptAmount);
  return amounts.length > 1 ? reportFields([['Amount Paid', strings.num(cents(sum(amounts)))]]) : nothing;
}

export const reportDiaryTemplate = (rows: readonly Diary[], settings: ReportSettings) => html`
  ${reportTable<Diary>(
    [
      { title: 'Description', cell: paymentText },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment }) => translate(ddcomment) },
      { title: 'Date', look: 'day', cell: ({ dddateiso }) => displayDate(settings, dddateiso) },
      { title: 'Time', look: 'figure', cell: ({ ddtime }) => measures.clock(ddtime) },
    ],
    [{ rows }],
    { beneath: payment, look: (entry) => payment(entry) && 'reportAbove' },
  )}
  ${sumOfPayments(rows)}`;
