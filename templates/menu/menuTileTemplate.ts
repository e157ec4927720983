import { html, nothing } from 'lit';
import { iconColour } from '#core/navigation/menus/iconColour';
import type { MenuEntry } from '#core/navigation/menus/menuEntries';
import { hasNoWaybill, menuTag } from '#core/navigation/menus/menuTags';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { menuForm } from '#forms/menu/menuForm';

/** Longer titles take two lines: they break at their first blank. */
function inLines(title: string) {
  const blank = title.length < 11 ? -1 : title.indexOf(' ');
  return blank < 0 ? title : html`${title.slice(0, blank)}<br>${title.slice(blank + 1)}`;
}

const hasLongWord = (title: string): boolean => title.split(' ').some((word) => word.length > 9);

/** An entry of a menu that is no list of tasks. */
export const row = (entry: MenuEntry) => {
  const { cmethod, cdefapply, cdefaultview } = entry.code;
  const colour = iconColour(cdefapply);
  const tag = menuTag(cdefaultview);
  const classes = `${cdefaultview} ${hasLongWord(entry.title) ? 'smallTitle' : ''}`;
  return html`
    <button class="tile ${classes} ${hasNoWaybill(cdefaultview) ? 'disabledForce' : ''}"
      aria-disabled=${isDisabled(entry.code.cdefaultview) || hasNoWaybill(entry.code.cdefaultview)} @click=${(event: Event) => menuForm.open(entry, event)}>
      <span>${inLines(entry.title)}</span>
      <span class=${colour?.paletteClass ?? ''} style=${colour?.customColour ? `--tile-icon: ${colour.customColour}` : nothing}>${icon(cmethod)}</span>
      ${tag ? html`<small>${tag}</small>` : nothing}
    </button>`;
};
