import { addQuery } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import type { CodeRow } from '#session/rows';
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
  /** A CSS colour, or an empty text for the usual colour. */
  iconcolor: string;
  /** What the entry opens, such as "jobs.html" or "logout()". */
  navigate: string;
  classes: string;
  submenu: string;
  click(event: Event): unknown;
}

const DAILY_MENU = 'menu.html?menu=Daily&type=List';

/** Returns the position of an entry in its menu with three digits, so that texts sort like numbers: "007", "010". */
const sortTextOf = ({ csort }: CodeRow): string => csort.padStart(3, '0');

const compareMenuCodes = (a: CodeRow, b: CodeRow): number =>
  compareByCharacter(a.cprogram, b.cprogram) ||
  compareByCharacter(sortTextOf(a), sortTextOf(b)) ||
  compareByCharacter(a.cdesc, b.cdesc) ||
  a.tableID - b.tableID;

/** Returns the entries of all menus, in the order in which the drawer and the tabs show them. */
export const loadContextLists = (): CodeRow[] => menuCodes().sort(compareMenuCodes);

/**
 * Returns what an entry of the drawer or of the tabs really opens. The daily menu is opened by an operation, because a
 * page would make the user leave the day's work. A page with a query, such as "menu.html?menu=Tools", shows its own
 * title.
 */
function completeTarget(target: string): string {
  if (target === DAILY_MENU) return `forceLoad(${DAILY_MENU})`;
  const isPage = parseMenuTarget(target).kind === 'page';
  return isPage && target.includes('?') ? addQuery(target, { forcetitle: 'yes' }) : target;
}

/** Opens an entry of the drawer. The user leaves the day's work for it, but can return to where they were. */
function openEntry({ text, navigate, submenu }: ContextMenuEntry, event: Event): Promise<boolean> {
  return openMenuTarget(navigate, {
    title: text,
    submenu,
    event,
    onEnter() {
      // No tab is selected, unless one opens the same page: that tab is selected again afterwards.
      shell.selectedTabIndex = -1;
      workday.leave();
      showWorkflow(false);
      bb.set('submenu', submenu);
    },
  });
}

/** Creates an entry of the drawer or of the tabs from the office's menu code. */
function createEntry(code: CodeRow): ContextMenuEntry {
  const { cdesc: title, cmethod: iconName, ckeyaction: target, cdefault: submenu, cdefapply: colour } = code;
  const { paletteClass, customColour } = getIconColour(colour) ?? { paletteClass: '', customColour: '' };
  const entry: ContextMenuEntry = {
    text: title,
    code: code.ccode,
    icon: iconName,
    iconcolor: getSetting('ListViewIconColour').value === 'Multiple' ? customColour : '',
    navigate: completeTarget(target),
    classes: `${code.cdefaultview} ${paletteClass}`.trim(),
    submenu,
    click: (event) => openEntry(entry, event),
  };
  return entry;
}

/**
 * Returns the entries of a menu around the pages: "Menu" is the drawer, "GlobalFooter" the tabs. An `effect` that calls
 * this function runs again when the office's codes change.
 */
export const getContextMenuEntries = (program: string): ContextMenuEntry[] =>
  loadContextLists()
    .filter(({ cprogram }) => cprogram === program)
    .map(createEntry);
