import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import type { CatalogueEntry } from '#forms/inventory/catalogue/catalogue';
import {
  canIncreaseVolume,
  createLineTools,
  createVolumeCommand,
  formatEntryVolume,
  formatQuantityOrNumber,
  getTappedLine,
  isVolumeShown,
} from '#forms/inventory/catalogue/entryRows';
import { inventoryState } from '#forms/inventory/state/screen';
import { translate } from '#session/language/translation';

const figure = (entry: CatalogueEntry) => html`<span class="furnitureVol">${formatEntryVolume(entry)}</span>`;

export function row(entry: CatalogueEntry) {
  const label = inventoryState.isPhone && formatQuantityOrNumber(entry);
  return html`
    <div><b>${translate(entry.cdesc)}</b></div>
    ${label ? html`<span class="furnitureNum">${label}</span>` : nothing}
    ${isVolumeShown() && !canIncreaseVolume() ? figure(entry) : nothing}`;
}

export function actions(entry: CatalogueEntry) {
  if (!isVolumeShown() || !canIncreaseVolume()) return nothing;
  const step = createVolumeCommand(entry);
  return step ? button(step, 'furnitureVol') : figure(entry);
}

/** They keep their place beneath the catalogue: no row moves under the thumb that taps on. */
export function tappedLineToolbar() {
  const line = getTappedLine();
  const name = line ? `${line.rcno && `${line.rcno}. `}${translate(line.rcdesc)}` : '';
  return html`
    <div id="inventTapped" class="expansion">
      <b>${name || translate('No Inventory Item Selected')}</b>
      ${line ? toolbar(createLineTools(line)) : nothing}
    </div>`;
}
