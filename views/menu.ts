import '#styles/core/menu.css';
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { page } from '#core/view/pages/page';
import { menuColours } from '#forms/menu/menuColours';
import { menuForm } from '#forms/menu/menuForm';
import { translate } from '#session/language/translation';
import { row as taskRow } from '#templates/menu/menuTaskTemplate';
import { row as tileRow } from '#templates/menu/menuTileTemplate';

const templates = {
  task: taskRow,
  tile: tileRow,
  heading: ({ title }: MenuEntry) => html`<h2 class="heading">${title}</h2>`,
  divider: () => html`<hr>`,
};

export default page(menuForm, { title: menuForm.title, forceTitle: true, help: ({ menu = '' }) => menu }, () => {
  const entries = menuForm.entries();
  return html`
    <div id="menuMenu" class="tiles" style=${styleMap(menuColours())}>${entries.map((entry) => templates[entry.kind](entry))}</div>
    <p class="empty" ?hidden=${entries.length > 0}>${translate('Your office has put nothing into this menu.')}</p>`;
});
