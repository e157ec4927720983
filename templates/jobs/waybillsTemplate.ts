import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Waybill } from '#database/rows';
import { dashed } from '#values/text/strings';

export const row = ({ wdesc, wnumber, wtype, wstatus, wdtdep }: Waybill): TemplateResult => html`
  <div><b>${wdesc}</b><small>${dashed(wnumber, wtype, wstatus, wdtdep)}</small></div>
  ${icon('next')}`;
