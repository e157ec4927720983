import { html } from 'lit';
import type { ReferenceData } from '#database/rows';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

export function row(object: ReferenceData) {
  const { ctype: type, cnumber: number, cdesc: title, cpacktypelist: artist } = object;
  const { clastusedref: lastJob, clastuseddateISO: lastUseDate } = object;
  const { cpackapply: container, cpackapplymore: allContainers } = object;
  const isObject = type === 'Object';
  const packing = allContainers.split(',')[0] || container || translate('No Packing');
  return html`<div class="objectLines">
    <b>${joinWithDashes(`${number} (${translate(type)})`, isObject ? packing : '')}</b>
    <span>${joinWithDashes(isObject ? artist : '', title)}</span>
    <span>${joinWithDashes(lastJob, lastUseDate && dates.display(lastUseDate))}</span>
  </div>`;
}
