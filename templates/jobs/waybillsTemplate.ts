import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Waybill } from '#database/rows';
import { dates } from '#session/formats/dates';
import { dashed } from '#values/text/strings';

/** A waybill has its days only as the office writes them: 3 January must not be read as 1 March. */
export const dayOf = (text: string): string =>
  (text && dates.format(text, dates.displayFormat().replace('YYYY', 'YY'), 'DD/MM/YY')) || text;

export const row = ({ wdesc, wnumber, wtype, wstatus, wdtdep }: Waybill): TemplateResult => html`
  <div><b>${wdesc}</b><small>${dashed(wnumber, wtype, wstatus, dayOf(wdtdep))}</small></div>
  ${icon('next')}`;
