import { html, nothing, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';
import { type Item, testPageForm } from '#forms/parts/testPageForm';
import { translate } from '#session/language/translation';

export const header = (room: string, items: Item[]): TemplateResult => html`${translate(room)} (${items.length})`;

/** The parts of a row stand side by side; `expansion` marks what opens beneath them. */
export const row = (item: Item): TemplateResult => html`
  <div class="testItem">
    <b>${item.name}</b>
    <span class="sub">${item.volume} m³</span>
  </div>
  ${item.quantity === '1' ? nothing : html`<span class="pill">× ${item.quantity}</span>`}
  <button class="quiet" aria-label=${translate('Edit')} @click=${() => testPageForm.edit(item)}>${icon('edit')}</button>
  <div class="expansion testButtons detailsHide"></div>`;
