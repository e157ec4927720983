import { html } from 'lit';
import type { ReferenceData } from '#database/rows';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/**
 * Shows something that a search has found in the warehouse, such as a work of art or a container: its number, its name,
 * and when and for which job it was last used. A work of art also has its container and its artist.
 */
export function row(object: ReferenceData) {
  const { ctype: type, cnumber: number, cdesc: title, cpacktypelist: artist } = object;
  const { clastusedref: lastJob, clastuseddateISO: lastUseDate } = object;
  // If containers are packed in each other, `cpackapplymore` has the numbers of all.
  const { cpackapply: container, cpackapplymore: allContainers } = object;
  const isObject = type === 'Object';
  const packing = allContainers.split(',')[0] || container || translate('No Packing');
  return html`<div class="objectLines">
    <b>${joinWithDashes(`${number} (${translate(type)})`, isObject ? packing : '')}</b>
    <span>${joinWithDashes(isObject ? artist : '', title)}</span>
    <span>${joinWithDashes(lastJob, lastUseDate && dates.display(lastUseDate))}</span>
  </div>`;
}
