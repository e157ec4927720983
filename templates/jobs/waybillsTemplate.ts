/*
 * Draws a waybill as a list row and converts waybill dates for display. The conversion takes the
 * display format with its year cut to two digits, so DD/MM/YYYY becomes DD/MM/YY, and returns the
 * received text if formatting yields nothing.
 */
import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Waybill } from '#database/rows';
import { dates } from '#session/formats/dates';
import { joinWithDashes } from '#values/text/strings';

/** The server always sends the day first (DD/MM/YY). Without this pattern, 3 January could become 1 March. */
export const formatWaybillDate = (text: string): string =>
  (text && dates.format(text, dates.displayFormat().replace('YYYY', 'YY'), 'DD/MM/YY')) || text;

export function row(waybill: Waybill): TemplateResult {
  const { wdesc: description, wnumber: number, wtype: type, wstatus: status, wdtdep: departureDate } = waybill;
  return html`
    <div><b>${description}</b><small>${joinWithDashes(number, type, status, formatWaybillDate(departureDate))}</small></div>
    ${icon('next')}`;
}
