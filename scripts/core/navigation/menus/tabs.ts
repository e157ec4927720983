import { parseAddress } from '#core/view/pages/address';
import { type ShellTab, shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { pageHistory, restorePoint } from '../history/pageHistory';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { type ContextMenuEntry, getContextMenuEntries } from './contextEntries';
import { openMenuTarget } from './targets';

interface FooterBadge {
  /** The index of the tab. */
  tabIndex?: number;
  /** The code of the tab, such as "GlobalMessages". Is used if there is no index. */
  tabName?: string;
  /** With false, the tab shows no badge. */
  tabValue: ShellTab['badge'];
}

/** The tabs that the office has set up. Is empty while the app shows its default tabs. */
let entries: ContextMenuEntry[] = [];
/** By the code of the tab. */
const badges = new Map<string, FooterBadge['tabValue']>();
events.on('sessionReset', () => tabs.updateFooterBadge(false));

/** The selected tab of each page in the history, so that the back button can select it again. */
const selectedTabs: number[] = [];

/**
 * Prepares the page that a tab opens. The user leaves the day's work, but can return to where they were. If they are at
 * the day's work already, the tab of the daily menu starts it over.
 */
function preparePage(target: string): void {
  if (restorePoint.isRecording && target.includes('Daily')) workday.restart();
  else workday.leave();
  showWorkflow(target.includes('menu=Daily'));
  bb.del('NavTitle');
  bb.del('MenuMode');
}

const openEntry = ({ text, navigate, submenu }: ContextMenuEntry, event: Event) =>
  openMenuTarget(navigate, { title: text, submenu, event, onEnter: () => preparePage(navigate) });

const createTab = (entry: ContextMenuEntry): ShellTab => ({
  text: entry.text,
  icon: entry.icon,
  classes: entry.icon === 'help' ? 'navHelp' : entry.classes,
  badge: badges.get(entry.code),
  onClick: (event) => void openEntry(entry, event),
});

/**
 * Whether the current page is the one that a tab opens. Returns false if a menu entry has opened the same page as a
 * task: its address then has the title of the entry.
 */
function isTabOfPage({ navigate }: ContextMenuEntry): boolean {
  const page = parseAddress(pageHistory.currentAddress());
  // "forceLoad(menu.html?menu=Daily)" opens the page between the brackets.
  const tabPage = parseAddress(navigate.replace(/^forceLoad\((.*)\)$/, '$1'));
  const { forcetitle: _, ...tabParams } = tabPage.params;
  const hasSameParams = Object.entries(tabParams).every(([key, value]) => page.params[key] === value);
  return page.name === tabPage.name && hasSameParams && !page.params.settitle;
}

/** The tabs at the bottom of every page. */
export const tabs = {
  /** Shows the tabs that the office has set up. If there are none, the default tabs stay. */
  loadGlobalFooter(): void {
    entries = getContextMenuEntries('GlobalFooter');
    if (!entries.length) return;
    shell.tabs = entries.map(createTab);
    tabs.updateTabStrip();
  },

  /** Changes the badge of one tab. With `false`, removes all badges. */
  updateFooterBadge(badge?: FooterBadge | false): void {
    if (badge === false) badges.clear();
    const name = badge ? (entries[badge.tabIndex ?? -1]?.code ?? badge.tabName) : undefined;
    if (badge && name) badges.set(name, badge.tabValue);
    if (entries.length) shell.tabs = entries.map(createTab);
  },

  /**
   * Selects the tab that opens the current page. If there is none, the same tab stays selected as on the page before,
   * and the back button restores the tab of an earlier page.
   */
  updateTabStrip(): void {
    const { length } = pageHistory.addresses();
    const tabIndex = entries.findIndex(isTabOfPage);
    if (tabIndex >= 0) shell.selectedTabIndex = tabIndex;
    else if (length < selectedTabs.length) shell.selectedTabIndex = selectedTabs[length - 1] ?? -1;
    selectedTabs.splice(length - 1, selectedTabs.length, shell.selectedTabIndex);
  },

  // Offered by name; the app itself has no caller.
  hideMenu(): void {
    shell.footer = false;
  },
  showMenu(): void {
    shell.footer = true;
  },
};
