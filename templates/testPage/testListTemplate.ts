import { html, nothing } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import type { SampleItem } from '#forms/testPage/testItemDialog';
import { testPageForm } from '#forms/testPage/testPageForm';
import { translate } from '#session/language/translation';

export const header = (room: string, items: readonly SampleItem[]) => html`${translate(room)} (${items.length})`;

export const row = (item: SampleItem) => html`
  <div>
    <b>${item.name}</b>
    <span class="sub">${item.volume} m³</span>
  </div>
  ${item.quantity === '1' ? nothing : html`<span class="pill">× ${item.quantity}</span>`}`;

export const actions = (item: SampleItem) =>
  button({ text: translate('Edit %1', item.name), icon: 'edit', iconOnly: true, run: () => testPageForm.edit(item) });

export const expansion = (item: SampleItem) =>
  toolbar([
    { text: 'Edit', icon: 'edit', run: () => testPageForm.edit(item) },
    { text: 'Delete', icon: 'trash', danger: true, run: () => testPageForm.remove(item) },
  ]);
