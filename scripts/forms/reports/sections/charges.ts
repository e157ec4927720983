import { custinvd } from '#records/account/custinvd';
import { custinvh } from '#records/account/custinvh';
import { isCorrectionWaiting, withPayments } from '#records/account/payments';
import { whereKnown } from '#records/base/filter';
import { type Charges, reportChargesTemplate } from '#templates/reports/sections/reportChargesTemplate';
import type { Section } from '../build/section';
import { chargeRows } from './chargeRows';
import { grouped } from './common';

/** The invoices that are still open and have a name. A bill of lading has the charges of its own day only. */
export const charges: Section<Charges> = {
  async load({ rp, settings, diary }) {
    if (!rp || settings.charges === 'No') return undefined;
    const [open, lines] = await Promise.all([
      custinvh.get({ rp, updated: 'N' }),
      custinvd.get({ rp, ...whereKnown({ dateiso: settings.rpname === 'BOL' ? diary?.dddateiso : '' }) }),
    ]);
    const heads = await withPayments(rp, open, lines);
    const display = { isExTax: settings.tax === 'Ex Tax', taxsubset: settings.taxsubset };
    const invoices = grouped(lines, 'ciinv').flatMap(([number, own]) => {
      const head = heads.findLast(({ ciinv }) => ciinv === number);
      return head?.cihname ? { name: head.cihname, rows: chargeRows(own, head.cihdeposit, display) } : [];
    });
    const hasCorrection = await isCorrectionWaiting(rp);
    return invoices.length ? { invoices, isExTax: display.isExTax, hasCorrection } : undefined;
  },
  doubt(data, { settings, rp }) {
    if (!rp || settings.charges === 'No') return undefined;
    if (!data) return 'There is no price on this paper.';
    const isPending = data.invoices.some(({ rows }) => rows.some((row) => row.isPending));
    if (isPending) return 'Some prices are missing on this paper.';
    return data.hasCorrection
      ? 'A corrected payment has not reached the office yet: the amount paid is the one before.'
      : undefined;
  },
  draw: (data, { settings }) => ({ reportChargesDiv: reportChargesTemplate(data, settings) }),
};
