import { events } from '#session/events';
import { useReview } from '../workflow/workflow';
import { loadContextLists } from './contextEntries';
import { contextRows } from './contextRow';
import { drawer, startDrawerMenu } from './drawer';
import { paletteStyles } from './iconColour';
import { setMenuTags } from './menuTags';
import { tabs } from './tabs';
import { type Operation, useOperations } from './targets';
import { sToolsContext } from './toolsList';

/** The menus around the pages, made from the office's codes: drawer, tabs and rows of buttons. */
export const contextMenu = {
  loadContextLists,
  ...drawer,
  ...tabs,
  ...contextRows,
  sToolsContext,
  setMenuTags,
};

export interface MenuServices {
  /** What targets may name: `menuOperations` of the menu screen. */
  operations: Readonly<Record<string, Operation>>;
  /** Runs the completion test of the review on screen. */
  completeReview(): Promise<unknown>;
}

function readCodes(): void {
  loadContextLists();
  tabs.loadGlobalFooter();
}

/** Lets drawer and tabs follow the codes from now on. Needed once, after `startFrame`. */
export function startMenus({ operations, completeReview }: MenuServices): void {
  const palette = new CSSStyleSheet();
  palette.replaceSync(paletteStyles());
  document.adoptedStyleSheets.push(palette);
  useOperations(operations);
  useReview(completeReview);
  startDrawerMenu();
  events.on('codesLoaded', readCodes);
  events.on('pageOpens', tabs.updateTabStrip);
}
