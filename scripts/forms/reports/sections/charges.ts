import { invoiceRows } from '#forms/account/accountRows';
import { custinvd } from '#records/account/custinvd';
import { readOpenInvoices } from '#records/account/payments';
import { personName } from '#records/jobs/jobValues';
import { type Charges, reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import type { ReportSection } from '../build/section';
import { splitTaxes } from './taxParts';

/**
 * The section "Charges": the open invoices of the job with their lines, taxes and totals. Invoices without a name or
 * without lines are left out. A bill of lading ("BOL") shows only the charges of the day of its diary entry.
 */
export const charges: ReportSection<Charges> = {
  async load({ rp, job = {}, settings, diary }) {
    if (!rp || settings.charges === 'No') return undefined;
    const [invoiceHeaders, allLines] = await Promise.all([readOpenInvoices(rp), custinvd.get({ rp })]);
    const day = settings.rpname === 'BOL' ? diary?.dddateiso : '';
    const invoices = invoiceHeaders.flatMap((header) => {
      const lines = allLines.filter(({ ciinv }) => ciinv === header.ciinv);
      const rows = splitTaxes(invoiceRows(header, lines, false, day), settings.taxsubset);
      const hasLines = rows[0]?.kind === 'line';
      return header.cihname && hasLines ? { name: personName(job, header.cihname), rows } : [];
    });
    return invoices.length ? { invoices, isExTax: settings.tax === 'Ex Tax' } : undefined;
  },
  draw: (data, { settings }) => ({ reportChargesDiv: reportChargesTemplate(data, settings) }),
};
