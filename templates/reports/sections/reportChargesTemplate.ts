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
  isExTax: boolean;
}

const formatNumber = (value?: string) => value && strings.num(value);

function description({ kind, desc, isPending }: AccountRow) {
  const text = translateOfficeText(kind === 'due' ? 'Amount Due' : desc);
  const isIncompleteSum = isPending && kind !== 'line';
  return html`${text}${isIncompleteSum ? html`<small class="reportNote">${translate('Some prices are missing')}</small>` : nothing}`;
}

const taxText = ({ kind, tax }: AccountRow) =>
  varcheck.isNum(tax) && (kind !== 'total' || Number(tax)) ? formatNumber(toTwoDecimals(tax)) : '';

/** A table for each invoice, with its lines, taxes and totals. `isExTax` shows rates and values without their tax. */
export const reportChargesTemplate = ({ invoices, isExTax }: Charges, settings: ReportSettings) =>
  invoices.map(({ name, rows }) =>
    reportTable<AccountRow>(
      [
        { title: name, cell: description },
        { title: 'Date', className: 'day', cell: ({ dateiso }) => displayDate(settings, dateiso) },
        { title: 'Qty', className: 'figure', cell: ({ qty }) => formatNumber(formatReportQuantity(qty)) },
        { title: 'Rate', className: 'figure money', cell: (row) => formatNumber(calcVal(row, !isExTax, 'Rate')) },
        {
          title: html`${translate('Value')}<br>${translate(isExTax ? 'Ex Tax' : 'Inc Tax')}`,
          className: 'figure money',
          cell: (row) => formatNumber(calcVal(row, !isExTax)),
        },
        { title: 'Tax', className: 'figure money', cell: taxText },
      ],
      [{ rows }],
      { rowClass: ({ kind }) => (kind === 'line' ? '' : `reportTotal ${kind}`) },
    ),
  );
