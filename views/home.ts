import '#styles/home.css';
import { html, nothing } from 'lit';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { homeForm } from '#forms/home/homeForm';
import { homeTiles } from '#forms/home/homeTiles';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

type Tile = (typeof homeTiles)[keyof typeof homeTiles];

function iconLook(colour: number): string {
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  const colours = getSetting('ListViewIconColour').value || 'Single';
  const isColoured = style === 'Icons' && colours !== 'Single';
  return `homeIcon homeFormlistViewIconStyle${style} listViewIconColour${isColoured ? colour : 'Gray'}`;
}

/** The whole tile leads to its page; a tap on a row belongs to the row. */
function openTile(event: Event, address: string): void {
  if (!(event.target as Element).closest('.row')) void navigate.toPage(address);
}

const heading = ({ options: { heading, icon: name, colour, address } }: Tile) => {
  const words = html`<i class=${iconLook(colour)}>${icon(name)}</i><span>${translate(heading)}</span>`;
  return html`<h2>${address ? html`<button>${words}${icon('next')}</button>` : words}</h2>`;
};

/** Nobody may read that he has no work today while it is still on its way. */
const whyEmpty = (words: string) => translate(sync.runningKind.value === 'BackgroundSync' ? 'Please wait' : words);

const tile = (shown: Tile) => {
  const { name, options, state } = shown;
  const { address, list: listId, empty } = options;
  return html`
    <section class="card homeTile" id="divHome${name}" ?hidden=${!state.isShown}
      @click=${address ? (event: Event) => openTile(event, address) : nothing}>
      ${heading(shown)}
      ${list(listId, '')}
      <p class="empty" id="home${name}Blank" ?hidden=${!state.isEmpty}>${whyEmpty(empty)}</p>
      <p class="homeCount" id="home${name}Count" ?hidden=${!state.count}>${state.count}</p>
    </section>`;
};

export default page(homeForm, () => html`<div class="columns">${Object.values(homeTiles).map(tile)}</div>`);
