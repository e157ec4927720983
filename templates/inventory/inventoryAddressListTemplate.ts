/*
 * Renders a contact's address as a row: its type in bold, then the address parts separated by ",
 * ".
 */
import { html } from 'lit';
import type { Custcon } from '#database/rows';
import { strings } from '#session/formats/strings';
import { inWords } from '#session/language/translation';

export const row = ({ cctype, ccadd1, ccadd2, ccsuburb, ccpost }: Custcon) => html`
  <div><b>${inWords(cctype)}</b><span class="sub">${strings.arrayToString(', ', [ccadd1, ccadd2, ccsuburb, ccpost])}</span></div>`;
