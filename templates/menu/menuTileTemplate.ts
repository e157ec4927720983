/*
 * Draws a menu entry as a tile: a button with its title, its coloured icon and, if there is one, a
 * subtitle. The office's classes go onto the button and also determine the subtitle and whether
 * the tile counts as disabled. The title is broken or made smaller according to its length.
 */
import { html, nothing } from 'lit';
import { getIconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { isDisabledWithoutWaybill, menuEntrySubtitle } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';

function titleInLines(title: string) {
  // "Crew Notes" has 10 characters and stays on one line, while "Packing List Form" is split at
  // its first space into "Packing" and "List Form". A long title without a space stays whole.
  const spaceIndex = title.length < 11 ? -1 : title.indexOf(' ');
  return spaceIndex < 0 ? title : html`${title.slice(0, spaceIndex)}<br>${title.slice(spaceIndex + 1)}`;
}

/**
 * A line break can't help a single long word, so one of 10 characters or more makes the whole
 * title smaller.
 */
const hasLongWord = (title: string): boolean => title.split(' ').some((word) => word.length > 9);

/** Some of the office's CSS classes have a meaning for the app: "jobCount" shows the number of jobs. */
export const row = (entry: MenuEntry) => {
  const { cmethod: iconName, cdefapply: officeColour, cdefaultview: officeClasses } = entry.menuRow;
  const colour = getIconColour(officeColour);
  const subtitle = menuEntrySubtitle(officeClasses);
  const titleClass = hasLongWord(entry.title) ? 'smallTitle' : '';
  // A missing waybill adds a class and `aria-disabled`, but the click handler stays attached.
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
