import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';

const row = ({ rcdesc, rcto, rcest }: Remcost) =>
  html`<tr><td>${translate(rcdesc)}</td><td>${rcto.replace('Freight', '')}</td><td class="figure">${rcest}</td></tr>`;

export const reportSpecialTemplate = (lines: readonly Remcost[]) => html`
  <table class="reportTable">
    <thead>
      <tr><th>${translate('Item')}</th><th>${translate('Dest')}</th><th class="figure">${translate('Qty')}</th></tr>
    </thead>
    <tbody>${lines.map(row)}</tbody>
  </table>`;
