import { addQuery } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import type { ReferenceRow } from '#session/rows';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { getIconColour } from './iconColour';
import { compareByCharacter, menuCodes } from './menuList';
import { openMenuTarget, parseMenuTarget } from './targets';

/** An entry of the drawer or of the tabs. */
export interface ContextMenuEntry {
  text: string;
  code: string;
  /** The name of the icon. */
  icon: string;
  /** The CSS colour of the icon, or an empty text for the usual colour. */
  iconcolor: string;
  /** What the entry opens, such as "jobs.html" or "logout()". */
  navigate: string;
  classes: string;
  submenu: string;
  click(event: Event): unknown;
}

const DAILY_MENU = 'menu.html?menu=Daily&type=List';

/** Returns the position of an entry in its menu with three digits, so that texts sort like numbers: "007", "010". */
const sortTextOf = ({ csort }: ReferenceRow): string => csort.padStart(3, '0');

/** Sorts menu entries by their menu (`cprogram`), their position in it, their title (`cdesc`), and their row ID. */
const compareMenuCodes = (a: ReferenceRow, b: ReferenceRow): number =>
  compareByCharacter(a.cprogram, b.cprogram) ||
  compareByCharacter(sortTextOf(a), sortTextOf(b)) ||
  compareByCharacter(a.cdesc, b.cdesc) ||
  a.tableID - b.tableID;

/**
 * Returns the entries of all menus from the reference data in memory, in the order in which the drawer and the tabs
 * show them.
 */
export const loadContextLists = (): ReferenceRow[] => menuCodes().sort(compareMenuCodes);

/**
 * Completes the target of an entry in the drawer or the tabs: the page or operation that the entry opens. The daily
 * menu is opened by the operation `forceLoad`, so that the user continues the day's tasks instead of leaving them. A
 * page with a query, such as "menu.html?menu=Tools", shows its own title.
 */
function completeTarget(target: string): string {
  if (target === DAILY_MENU) return `forceLoad(${DAILY_MENU})`;
  const isPage = parseMenuTarget(target).kind === 'page';
  return isPage && target.includes('?') ? addQuery(target, { forcetitle: 'yes' }) : target;
}

/**
 * Opens an entry of the navigation drawer, the menu at the side. The user leaves the day's tasks to do so, but can
 * return to the same task later.
 */
function openEntry({ text, navigate, submenu }: ContextMenuEntry, event: Event): Promise<boolean> {
  return openMenuTarget(navigate, {
    title: text,
    submenu,
    event,
    onEnter() {
      // Clear the selected tab. If a tab opens the same page, `updateTabStrip` selects this tab afterwards.
      shell.selectedTabIndex = -1;
      workday.leave();
      showWorkflow(false);
      bb.set('submenu', submenu);
    },
  });
}

/** Creates an entry of the drawer or of the tabs from a row of the reference data. */
function createEntry(menuRow: ReferenceRow): ContextMenuEntry {
  const { ccode: code, cdesc: title, cmethod: iconName, ckeyaction: target, cdefault: submenu } = menuRow;
  const { cdefapply: iconColour, cdefaultview: cssClasses } = menuRow;
  const { paletteClass, customColour } = getIconColour(iconColour) ?? { paletteClass: '', customColour: '' };
  const hasColouredIcons = getSetting('ListViewIconColour').value === 'Multiple';
  const entry: ContextMenuEntry = {
    text: title,
    code,
    icon: iconName,
    iconcolor: hasColouredIcons ? customColour : '',
    navigate: completeTarget(target),
    classes: `${cssClasses} ${paletteClass}`.trim(),
    submenu,
    click: (event) => openEntry(entry, event),
  };
  return entry;
}

/**
 * Returns the entries of the drawer (`menu` is "Menu") or of the tabs ("GlobalFooter"). An `effect` that calls this
 * function runs again when the reference data changes.
 */
export const getNavigationEntries = (menu: string): ContextMenuEntry[] =>
  loadContextLists()
    .filter(({ cprogram: entryMenu }) => entryMenu === menu)
    .map(createEntry);
