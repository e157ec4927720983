import { invoiceRows } from '#forms/account/accountRows';
import { custinvd } from '#records/account/custinvd';
import { readOpenInvoices } from '#records/account/payments';
import { personName } from '#records/jobs/jobValues';
import { type Charges, reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import type { Section } from '../build/section';
import { splitTaxes } from './taxParts';

/** The invoices that are still open and have a name. A bill of lading has the charges of its own day only. */
export const charges: Section<Charges> = {
  async load({ rp, job = {}, settings, diary }) {
    if (!rp || settings.charges === 'No') return undefined;
    const [heads, lines] = await Promise.all([readOpenInvoices(rp), custinvd.get({ rp })]);
    const day = settings.rpname === 'BOL' ? diary?.dddateiso : '';
    const invoices = heads.flatMap((head) => {
      const own = lines.filter(({ ciinv }) => ciinv === head.ciinv);
      const rows = splitTaxes(invoiceRows(head, own, false, day), settings.taxsubset);
      return head.cihname && rows[0]?.kind === 'line' ? { name: personName(job, head.cihname), rows } : [];
    });
    return invoices.length ? { invoices, isExTax: settings.tax === 'Ex Tax' } : undefined;
  },
  draw: (data, { settings }) => ({ reportChargesDiv: reportChargesTemplate(data, settings) }),
};
