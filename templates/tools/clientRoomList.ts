import { html } from 'lit';
import type { Remcost } from '#database/rows';
import { translate } from '#session/language/translation';

export const header = () => html`<span>${translate('Room')}</span><span>${translate('Photos')}</span>`;

export const row = ({ rcroom, rcest }: Remcost) =>
  html`<div><b>${translate(rcroom)}</b></div><span class="pill">${rcest}</span>`;
