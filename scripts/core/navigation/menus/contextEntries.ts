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

/** With three digits, the texts sort like numbers: "007", "010". */
const sortTextOf = ({ csort }: ReferenceRow): string => csort.padStart(3, '0');

const compareMenuCodes = (a: ReferenceRow, b: ReferenceRow): number =>
  compareByCharacter(a.cprogram, b.cprogram) ||
  compareByCharacter(sortTextOf(a), sortTextOf(b)) ||
  compareByCharacter(a.cdesc, b.cdesc) ||
  a.tableID - b.tableID;

/** Returns the entries of all menus. */
export const loadContextLists = (): ReferenceRow[] => menuCodes().sort(compareMenuCodes);

/**
 * The daily menu is opened by the operation `forceLoad`, so that the user continues the day's tasks instead of leaving
 * them. A page with a query, such as "menu.html?menu=Tools", shows its own title.
 */
function completeTarget(target: string): string {
  if (target === DAILY_MENU) return `forceLoad(${DAILY_MENU})`;
  const isPage = parseMenuTarget(target).kind === 'page';
  return isPage && target.includes('?') ? addQuery(target, { forcetitle: 'yes' }) : target;
}

/** For the drawer. Tabs open their entries in another way. */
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
 * `menu` is "Menu" for the drawer, and "GlobalFooter" for the tabs. An `effect` that calls this function runs again
 * when the reference data changes.
 */
export const getNavigationEntries = (menu: string): ContextMenuEntry[] =>
  loadContextLists()
    .filter(({ cprogram: entryMenu }) => entryMenu === menu)
    .map(createEntry);
