/*
 * Renders an event as a list row and offers a map button for the same event as the row's action.
 */
import { html, nothing, type TemplateResult } from 'lit';
import { eventButton } from '#core/maps/mapButton';
import type { Event } from '#database/rows';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';

export const row = (event: Event): TemplateResult => {
  const { ebrief, erep, edateiso, etime, etype, enumber, elocation, edetails } = event;
  // The number follows the time only for the type "Removals". An empty location drops its whole
  // span, so no blank line stays behind.
  return html`
    <div>
      <b>${translate(ebrief)}</b>
      <span class="sub">${erep} - ${dates.display(edateiso)} ${measures.clock(etime)}${etype === 'Removals' ? ` - ${enumber}` : ''}</span>
      ${elocation ? html`<span class="sub">${elocation}</span>` : nothing}
      <span class="homeText">${edetails}</span>
    </div>`;
};

export const actions = (event: Event) => eventButton(event);
