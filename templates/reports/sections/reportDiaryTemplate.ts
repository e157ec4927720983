import type { Diary } from '#database/rows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { printedDebrief } from '#forms/reports/sections/printedDebrief';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

const payment = ({ ddtype, dddebrief }: Diary) => (ddtype.toLowerCase() === 'payment' ? printedDebrief(dddebrief) : '');

function description({ dddesc }: Diary): string {
  const [, client] = /^Payment received from (.+)$/.exec(dddesc) ?? [];
  return client ? translate('Payment received from %1', client) : translate(dddesc);
}

export const reportDiaryTemplate = (rows: readonly Diary[], settings: ReportSettings) =>
  reportTable<Diary>(
    [
      { title: 'Description', cell: description },
      !!settings.showdiarycomments && { title: 'Comment', cell: ({ ddcomment }) => translate(ddcomment) },
      { title: 'Date', look: 'day', cell: ({ dddateiso }) => displayDate(settings, dddateiso) },
      { title: 'Time', look: 'figure', cell: ({ ddtime }) => measures.clock(ddtime) },
    ],
    [{ rows }],
    { beneath: payment, look: (entry) => payment(entry) && 'reportAbove' },
  );
