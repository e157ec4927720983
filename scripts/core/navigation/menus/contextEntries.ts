import { DataSource } from '#core/view/lists/dataSource';
import { addQuery } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { iconColour } from './iconColour';
import { loadMenu, type MenuCode } from './menuList';
import { openTarget, readTarget } from './targets';

/** An entry of the drawer or of the tabs. Those made from codes have every field. */
export interface ContextMenuEntry {
  text: string;
  /** An icon's name; "play" without one. */
  icon?: string;
  click(event: Event): unknown;
  code?: string;
  iconcolor?: string;
  /** The target, as `openTarget` reads it. */
  navigate?: string;
  classes?: string;
  submenu?: string;
  program?: string;
  sort?: string;
}

export type CodeEntry = Required<ContextMenuEntry>;

const DAY = 'menu.html?menu=Daily&type=List';

/** The menu codes in use, in the order of the drawer and the tabs. */
const menuList = new DataSource<MenuCode>();

/** Reads the menu codes anew and answers them. */
export const loadContextLists = (): MenuCode[] => loadMenu(menuList);

/** The day's menu is returned to rather than opened; a page with a query of its own shows under its own title. */
function rewrite(target: string): string {
  if (target === DAY) return `forceLoad(${DAY})`;
  const isPage = readTarget(target).kind === 'page';
  return isPage && target.includes('?') ? addQuery(target, { forcetitle: 'yes' }) : target;
}

/** Leads away from the day's work; the way back stays marked. */
function open({ text, navigate, submenu }: CodeEntry, event: Event): Promise<boolean> {
  return openTarget(navigate, {
    title: text,
    submenu,
    event,
    entering() {
      // A tab that opens the same page marks itself again.
      shell.tab = -1;
      workday.leave();
      showWorkflow(false);
      bb.set('submenu', submenu);
    },
  });
}

function entryOf(code: MenuCode): CodeEntry {
  const { palette, own } = iconColour(code.cdefapply) ?? { palette: '', own: '' };
  const entry: CodeEntry = {
    text: code.cdesc,
    code: code.ccode,
    icon: code.cmethod,
    iconcolor: getSetting('ListViewIconColour').value === 'Multiple' ? own : '',
    navigate: rewrite(code.ckeyaction),
    classes: `${code.cdefaultview} ${palette}`.trim(),
    submenu: code.cdefault,
    program: code.cprogram,
    sort: code.csort,
    click: (event) => open(entry, event),
  };
  return entry;
}

/** The entries of a program. Read inside an `effect`, they follow the codes. */
export const contextEntries = (program: string): CodeEntry[] =>
  menuList.view.filter(({ cprogram }) => cprogram === program).map(entryOf);
