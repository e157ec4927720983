import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import type { CatalogueEntry } from '#forms/inventory/catalogue/catalogue';
import {
  entryLabel,
  hasVolumeStep,
  showsVolume,
  tappedLine,
  toolsOf,
  volumeOf,
  volumeStep,
} from '#forms/inventory/catalogue/entryRows';
import { screen } from '#forms/inventory/state/screen';
import { translate } from '#session/language/translation';

const figure = (entry: CatalogueEntry) => html`<span class="furnitureVol">${volumeOf(entry)}</span>`;

export function row(entry: CatalogueEntry) {
  const label = screen.isPhone && entryLabel(entry);
  return html`
    <div><b>${translate(entry.cdesc)}</b></div>
    ${label ? html`<span class="furnitureNum">${label}</span>` : nothing}
    ${showsVolume() && !hasVolumeStep() ? figure(entry) : nothing}`;
}

export function actions(entry: CatalogueEntry) {
  if (!showsVolume() || !hasVolumeStep()) return nothing;
  const step = volumeStep(entry);
  return step ? button(step, 'furnitureVol') : figure(entry);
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
