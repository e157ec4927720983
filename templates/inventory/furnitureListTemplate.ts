import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import type { Entry } from '#forms/inventory/catalogue/catalogue';
import { labelOf, showsVolume, tappedLine, toolsOf, volumeOf, volumeStep } from '#forms/inventory/catalogue/entryRows';
import { translate } from '#session/language/translation';

export function row(entry: Entry) {
  const label = labelOf(entry);
  return html`
    <div><b>${translate(entry.cdesc)}</b></div>
    ${label ? html`<span class="furnitureNum">${label}</span>` : nothing}
    ${showsVolume() && !volumeStep(entry) ? html`<span class="furnitureVol">${volumeOf(entry)}</span>` : nothing}`;
}

export function actions(entry: Entry) {
  const step = showsVolume() && volumeStep(entry);
  return step ? button(step, 'furnitureVol') : nothing;
}

/** They keep their place beneath the catalogue: no row moves under the thumb that taps on. */
export function tappedTools() {
  const line = tappedLine();
  const name = line ? `${line.rcno && `${line.rcno}. `}${translate(line.rcdesc)}` : '';
  return html`
    <div id="inventTapped" class="expansion">
      <b>${name || translate('No Inventory Item Selected')}</b>
      ${line ? toolbar(toolsOf(line)) : nothing}
    </div>`;
}
