/*
 * Draws the codes that can be added as materials, each with a tick, an icon for some types, and a
 * name. The caller owns the selection and passes `isMarked`, which is asked again whenever a row
 * or its look is drawn.
 */
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Template } from '#core/view/lists/listRow';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

const icons: Partial<Record<string, string>> = { LABOUR: 'client', VEHICLE: 'highway', PACKING: 'packing' };

function row({ ctype, cdesc, cnumber }: Code, isMarked: boolean) {
  // The type is compared in capitals, so "Labour" and "LABOUR" get the same icon and name.
  const type = ctype.toUpperCase();
  // Labour shows its `cnumber` even if it has a description. Other codes do so only when the
  // description is empty.
  const name = !cdesc || type === 'LABOUR' ? cnumber : translate(cdesc);
  return html`
    <span role=${isMarked ? 'img' : nothing} aria-label=${isMarked ? translate('Selected') : nothing} class="materialsTick">
      ${icon(isMarked ? 'ticked' : 'unticked')}
    </span>
    ${icons[type] ? icon(icons[type]) : nothing}
    <div>${type === 'CONTAINER' ? `${cnumber}: ${name}` : name}</div>`;
}

export const addMaterialsListTemplate = (isMarked: (code: Code) => boolean): Template<Code> => ({
  row: (code) => row(code, isMarked(code)),
  look: (code) => (isMarked(code) ? 'selected' : ''),
});
