import { html, nothing } from 'lit';
import { displayDate } from '#forms/reports/build/displayDate';
import type { ReportSettings } from '#forms/reports/build/settings';
import type { ChargeRow } from '#forms/reports/sections/chargeRows';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { reportTable } from './reportTable';

export interface Charges {
  invoices: { name: string; rows: ChargeRow[] }[];
  isExTax: boolean;
}

const figure = (value?: string) => value && strings.num(value);

const description = ({ ciddesc, isPending }: ChargeRow) =>
  html`${translate(ciddesc)}${isPending ? html`<small class="reportNote">${translate('Some prices are missing')}</small>` : nothing}`;

export const reportChargesTemplate = ({ invoices, isExTax }: Charges, settings: ReportSettings) =>
  invoices.map(({ name, rows }) =>
    reportTable<ChargeRow>(
      [
        { title: name, cell: description },
        { title: 'Date', look: 'day', cell: ({ ciddateiso }) => displayDate(settings, ciddateiso) },
        { title: 'Qty', look: 'figure', cell: ({ cidqty }) => figure(cidqty) },
        { title: 'Rate', look: 'figure money', cell: ({ cidrate }) => figure(cidrate) },
        {
          title: html`${translate('Value')}<br>${translate(isExTax ? 'Ex Tax' : 'Inc Tax')}`,
          look: 'figure money',
          cell: ({ cidvalue }) => figure(cidvalue),
        },
        { title: 'Tax', look: 'figure money', cell: ({ cidtax }) => figure(cidtax) },
      ],
      [{ rows }],
      { look: ({ totalLine }) => (totalLine ? 'reportTotal' : '') },
    ),
  );
