import { parseAddress } from '#core/view/pages/address';
import { type ShellTab, shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { pageHistory, restorePoint } from '../history/pageHistory';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { type ContextMenuEntry, getNavigationEntries } from './contextEntries';
import { openMenuTarget } from './targets';

interface FooterBadge {
  tabIndex?: number;
  /** The code of the tab, such as "GlobalMessages", if there is no index. */
  tabName?: string;
  /** With false, the tab shows no badge. */
  tabValue: ShellTab['badge'];
}

/** Empty while the app shows its default tabs. */
let officeTabs: ContextMenuEntry[] = [];
/** By the codes of the tabs. */
const badges = new Map<string, FooterBadge['tabValue']>();
events.on('sessionReset', () => tabs.updateFooterBadge(false));

/** The index of the selected tab for each page in the history, so that the back button can select the tab again. */
const selectedTabs: number[] = [];

/** If the user taps the tab of the daily menu during a task, the menu shows all tasks again. */
function leaveOrRestartDayTasks(target: string): void {
  if (restorePoint.isAtDayWork && target.includes('Daily')) workday.restart();
  else workday.leave();
  showWorkflow(target.includes('menu=Daily'));
  bb.del('NavTitle');
  bb.del('MenuMode');
}

const openEntry = ({ text, navigate, submenu }: ContextMenuEntry, event: Event) =>
  openMenuTarget(navigate, { title: text, submenu, event, onEnter: () => leaveOrRestartDayTasks(navigate) });

const createTab = (entry: ContextMenuEntry): ShellTab => ({
  text: entry.text,
  icon: entry.icon,
  classes: entry.icon === 'help' ? 'navHelp' : entry.classes,
  badge: badges.get(entry.code),
  onClick: (event) => void openEntry(entry, event),
});

/**
 * A menu entry may have opened the same page as a task. The address then contains the title of the entry (`settitle`),
 * and the tab isn't selected.
 */
function isTabOfPage({ navigate: target }: ContextMenuEntry): boolean {
  const page = parseAddress(pageHistory.currentAddress());
  // "forceLoad(menu.html?menu=Daily)" opens the page between the brackets.
  const tabPage = parseAddress(target.replace(/^forceLoad\((.*)\)$/, '$1'));
  const { forcetitle: _, ...tabParams } = tabPage.params;
  const hasSameParams = Object.entries(tabParams).every(([key, value]) => page.params[key] === value);
  return page.name === tabPage.name && hasSameParams && !page.params.settitle;
}

export const tabs = {
  /** Shows the tabs that the office has set up. If there are none, the default tabs stay. */
  loadGlobalFooter(): void {
    officeTabs = getNavigationEntries('GlobalFooter');
    if (!officeTabs.length) return;
    shell.tabs = officeTabs.map(createTab);
    tabs.updateTabStrip();
  },

  /** With `false`, removes all badges. */
  updateFooterBadge(badge?: FooterBadge | false): void {
    if (badge === false) badges.clear();
    const tabCode = badge ? (officeTabs[badge.tabIndex ?? -1]?.code ?? badge.tabName) : undefined;
    if (badge && tabCode) badges.set(tabCode, badge.tabValue);
    if (officeTabs.length) shell.tabs = officeTabs.map(createTab);
  },

  /** Selects the tab that opens the current page, if there is one. */
  updateTabStrip(): void {
    const historyLength = pageHistory.addresses().length;
    const tabIndex = officeTabs.findIndex(isTabOfPage);
    const isReturn = historyLength < selectedTabs.length;
    if (tabIndex >= 0) shell.selectedTabIndex = tabIndex;
    else if (isReturn) shell.selectedTabIndex = selectedTabs[historyLength - 1] ?? -1;
    // Remember the tab for this page, and forget those of the pages that the user has left with the back button.
    selectedTabs.splice(historyLength - 1, selectedTabs.length, shell.selectedTabIndex);
  },

  // The app doesn't use these functions yet. Keep them and their names.
  hideMenu(): void {
    shell.isFooterVisible = false;
  },
  showMenu(): void {
    shell.isFooterVisible = true;
  },
};
