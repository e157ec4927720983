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
 * Shows an entry of a menu, such as "Jobs", as a tile with an icon. The office can give the entry CSS classes. Some of
 * them have a meaning for the app, such as "jobCount", which shows the number of jobs beneath the title.
 */
export const row = (entry: MenuEntry) => {
  const { cmethod: iconName, cdefapply: officeColour, cdefaultview: officeClasses } = entry.menuRow;
  const colour = getIconColour(officeColour);
  const subtitle = menuEntrySubtitle(officeClasses);
  const titleClass = hasLongWord(entry.title) ? 'smallTitle' : '';
  // The entry "Waybills" is disabled if the current job has none.
  const lacksWaybill = isDisabledWithoutWaybill(officeClasses);
  const openPage = (event: Event) => menuForm.open(entry, event);
  return html`
    <button class="tile ${officeClasses} ${titleClass} ${lacksWaybill ? 'disabledForce' : ''}"
      aria-disabled=${isDisabled(officeClasses) || lacksWaybill} @click=${openPage}>
      <span>${titleInLines(entry.title)}</span>
      <span class=${colour?.paletteClass ?? ''} style=${colour?.customColour ? `--tile-icon: ${colour.customColour}` : nothing}>${icon(iconName)}</span>
      ${subtitle ? html`<small>${subtitle}</small>` : nothing}
    </button>`;
};
