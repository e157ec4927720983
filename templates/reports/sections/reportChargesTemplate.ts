import { html, nothing } from 'lit';
import { type AccountRow, calcVal } from '#forms/account/accountRows';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import { strings } from '#session/formats/strings';
import { translate, translateOfficeText } from '#session/language/translation';
import { toTwoDecimals } from '#values/money';
import { varcheck } from '#values/varcheck';
import { formatReportQuantity, reportTable } from './reportTable';

export interface Charges {
  invoices: { name: string; rows: readonly AccountRow[] }[];
  isWithoutTax: boolean;
}

const formatNumber = (value?: string) => value && strings.num(value);

function description({ kind, desc, isPending }: AccountRow) {
  const text = translateOfficeText(kind === 'due' ? 'Amount Due' : desc);
  const isIncompleteSum = isPending && kind !== 'line';
  return html`${text}${isIncompleteSum ? html`<small class="reportNote">${translate('Some prices are missing')}</small>` : nothing}`;
}

const taxText = ({ kind, tax }: AccountRow) => {
  const isTotalWithoutTax = kind === 'total' && !Number(tax);
  return varcheck.isNum(tax) && !isTotalWithoutTax ? formatNumber(toTwoDecimals(tax)) : '';
};

export function reportChargesTemplate({ invoices, isWithoutTax }: Charges, settings: ReportSettings) {
  const includesTax = !isWithoutTax;
  return invoices.map(({ name, rows }) =>
    reportTable<AccountRow>(
      [
        { title: name, cell: description },
        { title: 'Date', className: 'day', cell: ({ dateiso: date }) => displayDate(settings, date) },
        { title: 'Qty', className: 'figure', cell: ({ qty }) => formatNumber(formatReportQuantity(qty)) },
        { title: 'Rate', className: 'figure money', cell: (row) => formatNumber(calcVal(row, includesTax, 'Rate')) },
        {
          title: html`${translate('Value')}<br>${translate(isWithoutTax ? 'Ex Tax' : 'Inc Tax')}`,
          className: 'figure money',
          cell: (row) => formatNumber(calcVal(row, includesTax)),
        },
        { title: 'Tax', className: 'figure money', cell: taxText },
      ],
      [{ rows }],
      { rowClass: ({ kind }) => (kind === 'line' ? '' : `reportTotal ${kind}`) },
    ),
  );
}
