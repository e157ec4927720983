import { parseAddress } from '#core/view/pages/address';
import { type ShellTab, shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { events } from '#session/events';
import { pageHistory, restorePoint } from '../history/pageHistory';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { type ContextMenuEntry, contextEntries } from './contextEntries';
import { openTarget } from './targets';

interface FooterBadge {
  /** The tab by its position, from 0, or by the code behind it, such as "GlobalMessages". */
  tabIndex?: number;
  tabName?: string;
  /** False shows no badge. */
  tabValue: ShellTab['badge'];
}

/** The tabs that the office has set up; none as long as the usual ones show. */
let entries: ContextMenuEntry[] = [];
const badges = new Map<string, FooterBadge['tabValue']>();
events.on('sessionReset', () => tabs.updateFooterBadge(false));

/** The marked tab of each page on the way here: the back button brings it back with the page. */
const marks: number[] = [];

/** Leaves the day's work for another page, with a bookmark in it; the day's own tab starts it over. */
function enter(target: string): void {
  if (restorePoint.isRecording && target.includes('Daily')) workday.restart();
  else workday.leave();
  showWorkflow(target.includes('menu=Daily'));
  bb.del('NavTitle');
  bb.del('MenuMode');
}

const open = ({ text, navigate, submenu }: ContextMenuEntry, event: Event) =>
  openTarget(navigate, { title: text, submenu, event, onEnter: () => enter(navigate) });

const tabOf = (entry: ContextMenuEntry): ShellTab => ({
  text: entry.text,
  icon: entry.icon,
  classes: entry.icon === 'help' ? 'navHelp' : entry.classes,
  badge: badges.get(entry.code),
  onClick: (event) => void open(entry, event),
});

/** Whether the page on screen is the one that a tab opens, and not the same page as a step of some work. */
function isOpen({ navigate }: ContextMenuEntry): boolean {
  const page = parseAddress(pageHistory.current());
  const own = parseAddress(navigate.replace(/^forceLoad\((.*)\)$/, '$1'));
  const { forcetitle: _, ...params } = own.params;
  const hasAll = Object.entries(params).every(([key, value]) => page.params[key] === value);
  return page.name === own.name && hasAll && !page.params.settitle;
}

/** The row of tabs at the foot of every page. */
export const tabs = {
  /** Builds the tabs from the office's codes; without any, the usual ones stay. */
  loadGlobalFooter(): void {
    entries = contextEntries('GlobalFooter');
    if (!entries.length) return;
    shell.tabs = entries.map(tabOf);
    tabs.updateTabStrip();
  },

  /** Sets the badge of one tab, or takes all of them off. */
  updateFooterBadge(badge?: FooterBadge | false): void {
    if (badge === false) badges.clear();
    const name = badge ? (entries[badge.tabIndex ?? -1]?.code ?? badge.tabName) : undefined;
    if (badge && name) badges.set(name, badge.tabValue);
    if (entries.length) shell.tabs = entries.map(tabOf);
  },

  /** Marks the tab of the page on screen. A page that no tab opens leaves the mark where the way to it began. */
  updateTabStrip(): void {
    const { length } = pageHistory.all();
    const position = entries.findIndex(isOpen);
    if (position >= 0) shell.tab = position;
    else if (length < marks.length) shell.tab = marks[length - 1] ?? -1;
    marks.splice(length - 1, marks.length, shell.tab);
  },

  // Offered by name; the app itself has no caller.
  hideMenu(): void {
    shell.footer = false;
  },
  showMenu(): void {
    shell.footer = true;
  },
};
