import '#styles/menu.css';
import { html } from 'lit';
import { styleMap } from 'lit/directives/style-map.js';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { page } from '#core/view/pages/page';
import { isColour } from '#core/view/shell/shellStyle';
import { menuForm } from '#forms/menu/menuForm';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import { row as task } from '#templates/menu/menuTaskTemplate';
import { row as tile } from '#templates/menu/menuTileTemplate';

/** The look's variables that a menu has settings of its own for, and the colour without one. */
const colours = [
  ['--section', 'MenuTileBackground', '#f4f4f4'],
  ['--tile-text', 'MenuTileText', 'black'],
  ['--tile-icon', 'MenuTileIcon', 'black'],
  ['--done-ground', 'MenuTileAlternate', 'gainsboro'],
  ['--started-ground', 'MenuTileStarted', 'honeydew'],
  ['--locked-ground', 'MenuTileDisabled', 'lemonchiffon'],
] as const;

function colourOf(setting: string, usual: string): string {
  const { value } = getSetting(setting);
  return isColour(value) ? value : usual;
}

const style = () =>
  styleMap(Object.fromEntries(colours.map(([name, setting, usual]) => [name, colourOf(setting, usual)])));

const parts = {
  task,
  tile,
  heading: ({ title }: MenuEntry) => html`<h2 class="heading">${title}</h2>`,
  divider: () => html`<hr>`,
};

export default page(menuForm, { title: menuForm.title, forceTitle: true, help: ({ menu = '' }) => menu }, () => {
  const entries = menuForm.entries();
  return html`
    <div id="menuMenu" class="tiles" style=${style()}>${entries.map((entry) => parts[entry.kind](entry))}</div>
    <p class="empty" ?hidden=${entries.length > 0}>${translate('Your office has put nothing into this menu.')}</p>`;
});
