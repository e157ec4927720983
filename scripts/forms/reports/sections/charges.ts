import { custinvd } from '#records/account/custinvd';
import { paidOf } from '#records/account/paid';
import { openInvoices } from '#records/account/payments';
import { type Charges, reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import type { Section } from '../build/section';
import { chargeRows } from './chargeRows';
import { grouped } from './common';

/** The invoices that are still open and have a name. A bill of lading has the charges of its own day only. */
export const charges: Section<Charges> = {
  async load({ rp, settings, diary }) {
    if (!rp || settings.charges === 'No') return undefined;
    const [heads, lines] = await Promise.all([openInvoices(rp), custinvd.get({ rp })]);
    const day = settings.rpname === 'BOL' ? diary?.dddateiso : '';
    const display = { isExTax: settings.tax === 'Ex Tax', taxsubset: settings.taxsubset };
    const invoices = grouped(lines, 'ciinv').flatMap(([number, own]) => {
      const head = heads.find(({ ciinv }) => ciinv === number);
      const rows = head?.cihname ? chargeRows(own, paidOf(head), display, day) : [];
      return head && rows.length ? { name: head.cihname, rows } : [];
    });
    return invoices.length ? { invoices, isExTax: display.isExTax } : undefined;
  },
  doubt(data, { settings, rp }) {
    if (!rp || settings.charges === 'No') return undefined;
    if (!data) return 'There is no price on this paper.';
    const isPending = data.invoices.some(({ rows }) => rows.some((row) => row.isPending));
    return isPending ? 'Some prices are missing on this paper.' : undefined;
  },
  draw: (data, { settings }) => ({ reportChargesDiv: reportChargesTemplate(data, settings) }),
};
