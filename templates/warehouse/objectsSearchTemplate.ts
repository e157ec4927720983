import { html } from 'lit';
import type { Code } from '#database/rows';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

export function row(object: Code) {
  const { ctype, cnumber, cdesc, clastusedref, clastuseddateISO } = object;
  const isObject = ctype === 'Object';
  const packing = object.cpackapplymore.split(',')[0] || object.cpackapply || translate('No Packing');
  return html`<div class="objectLines">
    <b>${joinWithDashes(`${cnumber} (${translate(ctype)})`, isObject ? packing : '')}</b>
    <span>${joinWithDashes(isObject ? object.cpacktypelist : '', cdesc)}</span>
    <span>${joinWithDashes(clastusedref, clastuseddateISO && dates.display(clastuseddateISO))}</span>
  </div>`;
}
