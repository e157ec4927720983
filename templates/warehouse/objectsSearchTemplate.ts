import { html } from 'lit';
import type { Code } from '#database/rows';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { dashed } from '#values/text/strings';

export function row(object: Code) {
  const { ctype, cnumber, cdesc, clastusedref, clastuseddateISO } = object;
  const isObject = ctype === 'Object';
  const packing = object.cpackapplymore.split(',')[0] || object.cpackapply || translate('No Packing');
  return html`<div class="objectLines">
    <b>${dashed(`${cnumber} (${translate(ctype)})`, isObject ? packing : '')}</b>
    <span>${dashed(isObject ? object.cpacktypelist : '', cdesc)}</span>
    <span>${dashed(clastusedref, clastuseddateISO && dates.display(clastuseddateISO))}</span>
  </div>`;
}
