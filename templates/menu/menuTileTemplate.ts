import { html, nothing } from 'lit';
import { getIconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { isDisabledWithoutWaybill, menuEntrySubtitle } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';

/** Shows a longer title in two lines, which break at the first space. */
function titleInLines(title: string) {
  const spaceIndex = title.length < 11 ? -1 : title.indexOf(' ');
  return spaceIndex < 0 ? title : html`${title.slice(0, spaceIndex)}<br>${title.slice(spaceIndex + 1)}`;
}

const hasLongWord = (title: string): boolean => title.split(' ').some((word) => word.length > 9);

/**
 * A tile in a menu without tasks. `cdefaultview` contains the CSS classes that the office has given the entry. Some of
 * them have a meaning for the app, such as "jobCount", which shows the number of jobs.
 */
export const row = (entry: MenuEntry) => {
  const { cmethod: iconName, cdefapply: officeColour, cdefaultview: officeClasses } = entry.code;
  const colour = getIconColour(officeColour);
  const tag = menuEntrySubtitle(officeClasses);
  const classes = `${officeClasses} ${hasLongWord(entry.title) ? 'smallTitle' : ''}`;
  return html`
    <button class="tile ${classes} ${isDisabledWithoutWaybill(officeClasses) ? 'disabledForce' : ''}"
      aria-disabled=${isDisabled(officeClasses) || isDisabledWithoutWaybill(officeClasses)} @click=${(event: Event) => menuForm.open(entry, event)}>
      <span>${titleInLines(entry.title)}</span>
      <span class=${colour?.paletteClass ?? ''} style=${colour?.customColour ? `--tile-icon: ${colour.customColour}` : nothing}>${icon(iconName)}</span>
      ${tag ? html`<small>${tag}</small>` : nothing}
    </button>`;
};
