import { html, nothing } from 'lit';
import { iconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { menuTag } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

const looks = { Finished: 'done', Started: 'started', Locked: 'locked', '': '' };
const icons = { Finished: 'finished', Started: 'started', Locked: 'locked', '': 'open' };

function picture({ cmethod, cdefapply }: MenuEntry['code']) {
  const colour = iconColour(cdefapply);
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  return html`
    <span class="taskIcon menuFormlistViewIconStyle${style} ${colour ? colour.paletteClass : 'listViewIconColourGray'}"
      style=${colour?.customColour ? `color: ${colour.customColour}` : nothing}>${icon(cmethod)}</span>`;
}

/** The state can be set by hand; a tap beside it opens the task. */
function state(entry: MenuEntry) {
  const word = translate(entry.state);
  const shown = html`${icon(icons[entry.state])}${word}`;
  if (entry.state === 'Locked') return html`<span class="state">${shown}</span>`;
  return html`
    <button class="state" aria-label="${entry.title}: ${word || translate('Not started')}" @click=${() => menuForm.changeStatus(entry)}>
      ${shown}
    </button>`;
}

/** A task of the day, of a job or of a customer. */
export const row = (entry: MenuEntry) => {
  const tag = menuTag(entry.code.cdefaultview);
  return html`
    <div class="row task ${looks[entry.state]} ${entry.code.cdefaultview}">
      ${picture(entry.code)}
      <button class="taskTitle" ?disabled=${entry.state === 'Locked'} aria-disabled=${isDisabled(entry.code.cdefaultview)} @click=${(event: Event) => menuForm.open(entry, event)}>
        <b>${entry.title}</b>${tag ? html`<span class="sub">${tag}</span>` : nothing}
      </button>
      ${state(entry)}${icon('next')}
    </div>`;
};
