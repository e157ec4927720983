import '#styles/core/home.css';
import { html, nothing } from 'lit';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import { icon } from '#core/view/controls/icons';
import { list } from '#core/view/lists/list';
import type { RowTemplate } from '#core/view/lists/listRow';
import { page } from '#core/view/pages/page';
import { homeForm } from '#forms/home/homeForm';
import { type HomeTile, homeTiles } from '#forms/home/homeTiles';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';
import * as templates from '#templates/home/homeTemplates';

/** Returns the CSS classes for the icon of a tile. The office decides whether the icons have different colours. */
function iconClasses(colour: number): string {
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  const colours = getSetting('ListViewIconColour').value || 'Single';
  const isColoured = style === 'Icons' && colours !== 'Single';
  return `homeIcon homeFormlistViewIconStyle${style} listViewIconColour${isColoured ? colour : 'Gray'}`;
}

/** Opens the page of a tile after a tap on it, unless the user has tapped a row, which opens its own page. */
function openTile(event: Event, address: string): void {
  if (!(event.target as Element).closest('.row')) void navigate.toPage(address);
}

const heading = <T extends object>({ options: { heading, icon: name, colour, address } }: HomeTile<T>) => {
  const content = html`<i class=${iconClasses(colour)}>${icon(name)}</i><span>${translate(heading)}</span>`;
  return html`<h2>${address ? html`<button>${content}${icon('next')}</button>` : content}</h2>`;
};

/**
 * Returns the text of an empty tile. While the app is receiving the day's work, this is "Please wait", so that nobody
 * thinks that they have no work today.
 */
const emptyTextOf = (text: string) => translate(sync.currentRunKind.value === 'BackgroundSync' ? 'Please wait' : text);

/** A tile with its heading, its first rows, and a text if it is empty. */
const tileView = <T extends object>(tile: HomeTile<T>, template: RowTemplate<T>, onTap?: (row: T) => unknown) => {
  const { name, options, state } = tile;
  const { address, listId, emptyText } = options;
  return html`
    <section class="card homeTile" id="divHome${name}" ?hidden=${!state.isShown}
      @click=${address ? (event: Event) => openTile(event, address) : nothing}>
      ${heading(tile)}
      ${list(listId, { rows: tile.rows, template, onTap, emptyText: '' })}
      <p class="empty" id="home${name}Blank" ?hidden=${!state.isEmpty}>${emptyTextOf(emptyText)}</p>
      <p class="homeCount" id="home${name}Count" ?hidden=${!state.count}>${state.count}</p>
    </section>`;
};

/** The home page. Its tiles show today's appointments, the inbox, news, a tip and events. */
export default page(
  homeForm,
  { title: 'Home', forceTitle: true, help: 'Home' },
  () => html`
    <div class="columns">
      ${tileView(homeTiles.tasks, templates.homeDiaryTemplate, homeForm.openDiaryEntry)}
      ${tileView(homeTiles.tasklist, templates.homeDiaryTemplate, homeForm.openDiaryEntry)}
      ${tileView(homeTiles.inbox, templates.homeMessagesTemplate, homeForm.openMessage)}
      ${tileView(homeTiles.news, templates.homeNewsTemplate, homeForm.openNews)}
      ${tileView(homeTiles.tips, templates.homeTipsTemplate, homeForm.openTip)}
      ${tileView(homeTiles.events, templates.homeEventsTemplate)}
    </div>`,
);
