import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Waybill } from '#database/rows';
import { dates } from '#session/formats/dates';
import { joinWithDashes } from '#values/text/strings';

/**
 * Formats a date of a waybill. The office always sends these dates with the day first (DD/MM/YY). Without that pattern,
 * 3 January could become 1 March.
 */
export const formatWaybillDate = (text: string): string =>
  (text && dates.format(text, dates.displayFormat().replace('YYYY', 'YY'), 'DD/MM/YY')) || text;

export const row = ({ wdesc, wnumber, wtype, wstatus, wdtdep }: Waybill): TemplateResult => html`
  <div><b>${wdesc}</b><small>${joinWithDashes(wnumber, wtype, wstatus, formatWaybillDate(wdtdep))}</small></div>
  ${icon('next')}`;
