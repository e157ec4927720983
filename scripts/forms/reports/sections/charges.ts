/*
 * Collects the open invoices of a job with their charges for a report. `load` reads headers and
 * lines at the same time, joins them by `ciinv` and returns `undefined` if nothing is left to
 * show; `draw` passes its result to the template.
 */
import { invoiceRows } from '#forms/account/accountRows';
import { custinvd } from '#records/account/custinvd';
import { readOpenInvoices } from '#records/account/payments';
import { personName } from '#records/jobs/jobValues';
import { type Charges, reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import type { ReportSection } from '../build/section';
import { splitTaxes } from './taxParts';

export const charges: ReportSection<Charges> = {
  async load({ rp: jobNumber, job = {}, settings, diary: diaryEntry }) {
    if (!jobNumber || settings.charges === 'No') return undefined;
    const [invoiceHeaders, linesOfJob] = await Promise.all([
      readOpenInvoices(jobNumber),
      custinvd.get({ rp: jobNumber }),
    ]);
    const onlyDay = settings.rpname === 'BOL' ? diaryEntry?.dddateiso : ''; // a bill of lading
    const invoices = invoiceHeaders.flatMap((header) => {
      const { ciinv: invoiceId, cihname: recipient } = header;
      // All lines of the invoice are passed on, and the day is a separate argument.
      const lines = linesOfJob.filter(({ ciinv }) => ciinv === invoiceId);
      // `false` lists each charge in its own row, also those that belong together.
      const rows = splitTaxes(invoiceRows(header, lines, false, onlyDay), settings.taxsubset);
      // An invoice whose rows don't start with a charge is dropped, as is one without a recipient.
      const hasLines = rows[0]?.kind === 'line';
      return recipient && hasLines ? { name: personName(job, recipient), rows } : [];
    });
    return invoices.length ? { invoices, isWithoutTax: settings.tax === 'Ex Tax' } : undefined;
  },
  draw: (data, { settings }) => ({ reportChargesDiv: reportChargesTemplate(data, settings) }),
};
