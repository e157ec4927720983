/*
 * Renders a contact's address as a lookup row. The address parts are joined with line breaks,
 * which makeSingleLine then receives as one text.
 */
import { html } from 'lit';
import type { Custcon } from '#database/rows';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

export const row = ({ cctype, ccadd1, ccadd2, ccsuburb, ccpost }: Custcon) => html`
  <div>
    <b>${translate(cctype)}</b>
    <span class="sub">${strings.makeSingleLine([ccadd1, ccadd2, ccsuburb, ccpost].join('\n'))}</span>
  </div>`;
