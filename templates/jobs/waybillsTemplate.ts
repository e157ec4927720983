import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Waybill } from '#database/rows';
import { dates } from '#session/formats/dates';
import { joinWithDashes } from '#values/text/strings';

/**
 * Formats a date of a waybill in the user's format. The server always sends these dates with the day first (DD/MM/YY).
 * Without this pattern, 3 January could become 1 March.
 */
export const formatWaybillDate = (text: string): string =>
  (text && dates.format(text, dates.displayFormat().replace('YYYY', 'YY'), 'DD/MM/YY')) || text;

/** Shows a waybill in a list: its description, number, type, status and day of departure. */
export function row(waybill: Waybill): TemplateResult {
  const { wdesc: description, wnumber: number, wtype: type, wstatus: status, wdtdep: departureDate } = waybill;
  return html`
    <div><b>${description}</b><small>${joinWithDashes(number, type, status, formatWaybillDate(departureDate))}</small></div>
    ${icon('next')}`;
}
