/*
 * Draws the events of a status list: `row` gives the text and `actions` the button. A missing
 * location or missing details leave no empty paragraph behind.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { eventButton } from '#core/maps/mapButton';
import { icon } from '#core/view/controls/icons';
import type { Event } from '#database/rows';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';

const high = () => html`<span class="state">${icon('problem')}${translate('High')}</span>`;

export const row = (event: Event): TemplateResult => {
  const { ebrief, erep, edateiso, etime, etype, enumber, elocation, edetails, elevel } = event;
  // The level is compared as text, so a numeric 1 wouldn't count as high.
  const isHigh = elevel === '1';
  // Only "Removals" events show their number. The details are split at `<br>`, `<br/>` or `<br />`
  // in upper or lower case: "a<BR/>b" becomes the lines "a" and "b".
  return html`
    <div class="statusEvent ${isHigh ? 'statusHigh' : ''}">
      <p class="statusBrief"><b>${translate(ebrief)}</b>${isHigh ? high() : nothing}</p>
      <p>${erep} - ${dates.display(edateiso)} ${measures.clock(etime)}${etype === 'Removals' ? ` - ${enumber}` : ''}</p>
      ${elocation ? html`<p>${elocation}</p>` : nothing}
      ${edetails ? html`<p>${strings.arrayToHtml(edetails.split(/<br\s*\/?>/i))}</p>` : nothing}
    </div>`;
};

export const actions = (event: Event) => eventButton(event);
