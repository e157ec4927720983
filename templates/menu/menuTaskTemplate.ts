import { html, nothing } from 'lit';
import { getIconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { menuEntrySubtitle } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

const stateClasses = { Finished: 'done', Started: 'started', Locked: 'locked', '': '' };
const stateIcons = { Finished: 'finished', Started: 'started', Locked: 'locked', '': 'open' };

/** The icon of a task. The office chooses it, and its colour. */
function taskIcon({ cmethod: iconName, cdefapply: officeColour }: MenuEntry['code']) {
  const colour = getIconColour(officeColour);
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  return html`
    <span class="taskIcon menuFormlistViewIconStyle${style} ${colour ? colour.paletteClass : 'listViewIconColourGray'}"
      style=${colour?.customColour ? `color: ${colour.customColour}` : nothing}>${icon(iconName)}</span>`;
}

/** The state of a task, such as "Started". A tap on it changes the state. A tap anywhere else opens the task. */
function stateButton(entry: MenuEntry) {
  const text = translate(entry.state);
  const content = html`${icon(stateIcons[entry.state])}${text}`;
  if (entry.state === 'Locked') return html`<span class="state">${content}</span>`;
  return html`
    <button class="state" aria-label="${entry.title}: ${text || translate('Not started')}" @click=${() => menuForm.changeStatus(entry)}>
      ${content}
    </button>`;
}

/** A task in the menu of the day, of a job or of a customer. */
export const row = (entry: MenuEntry) => {
  const tag = menuEntrySubtitle(entry.code.cdefaultview);
  return html`
    <div class="row task ${stateClasses[entry.state]} ${entry.code.cdefaultview}">
      ${taskIcon(entry.code)}
      <button class="taskTitle" ?disabled=${entry.state === 'Locked'} aria-disabled=${isDisabled(entry.code.cdefaultview)} @click=${(event: Event) => menuForm.open(entry, event)}>
        <b>${entry.title}</b>${tag ? html`<span class="sub">${tag}</span>` : nothing}
      </button>
      ${stateButton(entry)}${icon('next')}
    </div>`;
};
