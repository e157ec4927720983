/*
 * Draws a menu entry as a task row with an icon, a title that opens the task, and a state that can
 * be changed. The state of the entry selects the row's class, the icon of the state and whether
 * the buttons work. Both buttons hand the entry to `menuForm`, which does the actual opening and
 * changing.
 */
import { html, nothing } from 'lit';
import { getIconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { menuEntrySubtitle } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';
import { getSetting } from '#session/codes';
import { translate } from '#session/language/translation';

/**
 * The empty key is a task that hasn't been started. Both tables need an entry for each state,
 * since they're read without a fallback.
 */
const stateClasses = { Finished: 'done', Started: 'started', Locked: 'locked', '': '' };
const stateIcons = { Finished: 'finished', Started: 'started', Locked: 'locked', '': 'open' };

function taskIcon({ cmethod: iconName, cdefapply: officeColour }: MenuEntry['menuRow']) {
  // There may be no colour, in which case the icon is grey. A custom colour is set as an inline
  // style, and without one `nothing` removes the attribute.
  const colour = getIconColour(officeColour);
  const style = getSetting('ListViewIconStyle').value || 'Filled';
  return html`
    <span class="taskIcon menuFormlistViewIconStyle${style} ${colour ? colour.paletteClass : 'listViewIconColourGray'}"
      style=${colour?.customColour ? `color: ${colour.customColour}` : nothing}>${icon(iconName)}</span>`;
}

function stateButton(entry: MenuEntry) {
  const text = translate(entry.state);
  const content = html`${icon(stateIcons[entry.state])}${text}`;
  // A locked state is plain text, so there's nothing to tap that could change it.
  if (entry.state === 'Locked') return html`<span class="state">${content}</span>`;
  // An unstarted task has no visible state text, so the label says "Not started" for screen
  // readers. The title is included because many rows have the same button.
  return html`
    <button class="state" aria-label="${entry.title}: ${text || translate('Not started')}" @click=${() => menuForm.changeStatus(entry)}>
      ${content}
    </button>`;
}

/** Some of the office's CSS classes have a meaning for the app: "jobDependent" disables the task without a job. */
export const row = (entry: MenuEntry) => {
  const { menuRow, title, state } = entry;
  const { cdefaultview: officeClasses } = menuRow;
  const subtitle = menuEntrySubtitle(officeClasses);
  // `aria-disabled` doesn't stop clicks, unlike the `disabled` attribute of a locked task. A task
  // that's only marked as disabled therefore still gets here, and `menuForm.open` receives the
  // event as well.
  const openTask = (event: Event) => menuForm.open(entry, event);
  return html`
    <div class="row task ${stateClasses[state]} ${officeClasses}">
      ${taskIcon(menuRow)}
      <button class="taskTitle" ?disabled=${state === 'Locked'} aria-disabled=${isDisabled(officeClasses)} @click=${openTask}>
        <b>${title}</b>${subtitle ? html`<span class="sub">${subtitle}</span>` : nothing}
      </button>
      ${stateButton(entry)}${icon('next')}
    </div>`;
};
