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

const heading = <T extends object>({ options: { heading, icon: name, colour, address } }: HomeTile<T>) => {
  const words = html`<i class=${iconLook(colour)}>${icon(name)}</i><span>${translate(heading)}</span>`;
  return html`<h2>${address ? html`<button>${words}${icon('next')}</button>` : words}</h2>`;
};

/** Nobody may read that he has no work today while it is still on its way. */
const whyEmpty = (words: string) => translate(sync.runningKind.value === 'BackgroundSync' ? 'Please wait' : words);

const tile = <T extends object>(shown: HomeTile<T>, template: RowTemplate<T>, tap?: (row: T) => unknown) => {
  const { name, options, state } = shown;
  const { address, list: listId, empty } = options;
  return html`
    <section class="card homeTile" id="divHome${name}" ?hidden=${!state.isShown}
      @click=${address ? (event: Event) => openTile(event, address) : nothing}>
      ${heading(shown)}
      ${list(listId, { rows: shown.rows, template, onTap: tap, emptyText: '' })}
      <p class="empty" id="home${name}Blank" ?hidden=${!state.isEmpty}>${whyEmpty(empty)}</p>
      <p class="homeCount" id="home${name}Count" ?hidden=${!state.count}>${state.count}</p>
    </section>`;
};

export default page(
  homeForm,
  { title: 'Home', forceTitle: true, help: 'Home' },
  () => html`
    <div class="columns">
      ${tile(homeTiles.tasks, templates.homeDiaryTemplate, homeForm.openDiaryEntry)}
      ${tile(homeTiles.tasklist, templates.homeDiaryTemplate, homeForm.openDiaryEntry)}
      ${tile(homeTiles.inbox, templates.homeMessagesTemplate, homeForm.openMessage)}
      ${tile(homeTiles.news, templates.homeNewsTemplate, homeForm.openNews)}
      ${tile(homeTiles.tips, templates.homeTipsTemplate, homeForm.openTip)}
      ${tile(homeTiles.events, templates.homeEventsTemplate)}
    </div>`,
);
