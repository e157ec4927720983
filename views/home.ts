/*
 * Builds the home page from tiles, such as tasks, messages and news. The tile objects hold the
 * rows, options and display state, while the templates draw the rows and homeForm opens what is
 * tapped. A tile with an address also leads to a page of its own when tapped outside its rows.
 */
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
 * The tile's colour counts only for the style "Icons" with a colour setting other than "Single".
 * Colour 3 then ends in listViewIconColour3; in other cases the class ends in Gray. Unset settings
 * act as "Filled" and "Single".
 */
function iconClasses(colour: number): string {
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  const colours = getSetting('ListViewIconColour').value || 'Single';
  const isColoured = style === 'Icons' && colours !== 'Single';
  return `homeIcon homeFormlistViewIconStyle${style} listViewIconColour${isColoured ? colour : 'Gray'}`;
}

/** A tap on a row is ignored here, because the row opens its own page. */
function onTapTile(event: Event, address: string): void {
  const isTapOnRow = !!(event.target as Element).closest('.row');
  if (!isTapOnRow) void navigate.toPage(address);
}

/**
 * The button has no handler of its own: its click bubbles up to the section in tileView, which
 * opens the address. Without an address the heading is plain text.
 */
const heading = <T extends object>({ options: { heading, icon: name, colour, address } }: HomeTile<T>) => {
  const content = html`<i class=${iconClasses(colour)}>${icon(name)}</i><span>${translate(heading)}</span>`;
  return html`<h2>${address ? html`<button>${content}${icon('next')}</button>` : content}</h2>`;
};

/** While the day's work is downloaded in the background, an empty tile must not say that there is no work. */
function emptyTextOf(text: string) {
  const isDownloading = sync.currentRunKind.value === 'BackgroundSync';
  return translate(isDownloading ? 'Please wait' : text);
}

/**
 * The list gets an empty emptyText because the tile draws its own message below, which can change
 * during a download. Section, message and count are hidden by attribute rather than left out, so
 * their elements and ids stay in the page. A count of 0 is hidden.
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

/**
 * The events tile is given no tap function for its rows.
 */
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
