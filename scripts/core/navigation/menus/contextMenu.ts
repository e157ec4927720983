import { effect } from '@preact/signals-core';
import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import { isDisabled } from '#core/view/shell/chrome';
import { shell } from '#core/view/shell/shellState';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { type ContextMenuEntry, getNavigationEntries, loadContextLists } from './contextEntries';
import { paletteStyles } from './iconColour';
import { setMenuTags } from './menuTags';
import { tabs } from './tabs';
import { type MenuOperation, setMenuOperations } from './targets';
import { sToolsContext } from './toolsList';

export const contextMenu = {
  showDrawer(): void {
    shell.isDrawerOpen = true;
  },
  ...tabs,
  setMenuTags,
  // The app doesn't use these functions yet. Keep them and their names.
  loadContextLists,
  sToolsContext,
};

const drawerRow = ({ text, icon: name, iconcolor, classes, click }: ContextMenuEntry) => html`
  <button class=${classes} aria-disabled=${isDisabled(classes)} @click=${click}>
    <span style=${iconcolor ? `color: ${iconcolor}` : nothing}>${icon(name)}</span>${translate(text)}
  </button>`;

/** Call this once, after `startAppShell`. */
export function startMenus(operations: Readonly<Record<string, MenuOperation>>): void {
  const iconColours = new CSSStyleSheet();
  iconColours.replaceSync(paletteStyles());
  document.adoptedStyleSheets.push(iconColours);
  setMenuOperations(operations);
  effect(() => {
    shell.drawerContent = html`${getNavigationEntries('Menu').map(drawerRow)}`;
  });
  events.on('codesLoaded', tabs.loadGlobalFooter);
  events.on('pageOpens', tabs.updateTabStrip);
}
