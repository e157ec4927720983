import { events } from '#session/events';
import { loadContextLists } from './contextEntries';
import { showDrawer, startDrawerMenu } from './drawer';
import { paletteStyles } from './iconColour';
import { setMenuTags } from './menuTags';
import { tabs } from './tabs';
import { type Operation, useOperations } from './targets';
import { sToolsContext } from './toolsList';

/** The menus around the pages, made from the office's codes: drawer and tabs. */
export const contextMenu = {
  showDrawer,
  ...tabs,
  setMenuTags,
  // Offered by name; the app itself has no caller.
  loadContextLists,
  sToolsContext,
};

/** Lets drawer and tabs follow the codes from now on. Needed once, after `startFrame`, with what their targets may name. */
export function startMenus(operations: Readonly<Record<string, Operation>>): void {
  const palette = new CSSStyleSheet();
  palette.replaceSync(paletteStyles());
  document.adoptedStyleSheets.push(palette);
  useOperations(operations);
  startDrawerMenu();
  events.on('codesLoaded', tabs.loadGlobalFooter);
  events.on('pageOpens', tabs.updateTabStrip);
}
