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

/**
 * Returns the CSS classes for the icon of a tile on the home page. `colour` is the number of a colour in the palette.
 * The settings say whether the icons have different colours.
 */
function iconClasses(colour: number): string {
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  const colours = getSetting('ListViewIconColour').value || 'Single';
  const isColoured = style === 'Icons' && colours !== 'Single';
  return `homeIcon homeFormlistViewIconStyle${style} listViewIconColour${isColoured ? colour : 'Gray'}`;
}

/**
 * Handles a tap on a tile of the home page: opens the page that belongs to the tile, such as the inbox. A tap on a row
 * of the tile is ignored here, because the row opens its own page.
 */
function onTapTile(event: Event, address: string): void {
  const isTapOnRow = !!(event.target as Element).closest('.row');
  if (!isTapOnRow) void navigate.toPage(address);
}

/** The heading of a tile on the home page. It is a button if the tile opens a page. */
const heading = <T extends object>({ options: { heading, icon: name, colour, address } }: HomeTile<T>) => {
  const content = html`<i class=${iconClasses(colour)}>${icon(name)}</i><span>${translate(heading)}</span>`;
  return html`<h2>${address ? html`<button>${content}${icon('next')}</button>` : content}</h2>`;
};

/**
 * Returns the text for an empty tile on the home page. While the app downloads the day's work in the background, this
 * is "Please wait". Otherwise the user would think that they have no work today.
 */
function emptyTextOf(text: string) {
  const isDownloading = sync.currentRunKind.value === 'BackgroundSync';
  return translate(isDownloading ? 'Please wait' : text);
}

/**
 * Shows a tile of the home page, such as "My Inbox": the heading, the first rows, and the number of rows if there are
 * more. An empty tile has a text instead.
 */
const tileView = <T extends object>(tile: HomeTile<T>, template: RowTemplate<T>, onTap?: (row: T) => unknown) => {
  const { name, options, state } = tile;
  const { address, listId, emptyText } = options;
  return html`
    <section class="card homeTile" id="divHome${name}" ?hidden=${!state.isShown}
      @click=${address ? (event: Event) => onTapTile(event, address) : nothing}>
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
