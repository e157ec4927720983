import { addQuery } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import type { CodeRow } from '#session/rows';
import { workday } from '../workflow/workday';
import { showWorkflow } from '../workflow/workflowBar';
import { iconColour } from './iconColour';
import { compareByCharacter, menuCodes } from './menuList';
import { openTarget, parseTarget } from './targets';

/** An entry of the drawer or of the tabs. */
export interface ContextMenuEntry {
  text: string;
  code: string;
  /** An icon's name. */
  icon: string;
  iconcolor: string;
  /** The target, as `openTarget` reads it. */
  navigate: string;
  classes: string;
  submenu: string;
  click(event: Event): unknown;
}

const DAY = 'menu.html?menu=Daily&type=List';

const placeOf = ({ csort }: CodeRow): string => csort.padStart(3, '0');

const byPlace = (a: CodeRow, b: CodeRow): number =>
  compareByCharacter(a.cprogram, b.cprogram) ||
  compareByCharacter(placeOf(a), placeOf(b)) ||
  compareByCharacter(a.cdesc, b.cdesc) ||
  a.tableID - b.tableID;

/** The menu codes in use, in the order of the drawer and the tabs. */
export const loadContextLists = (): CodeRow[] => menuCodes().sort(byPlace);

/** The day's menu is returned to rather than opened; a page with a query of its own shows under its own title. */
function rewrite(target: string): string {
  if (target === DAY) return `forceLoad(${DAY})`;
  const isPage = parseTarget(target).kind === 'page';
  return isPage && target.includes('?') ? addQuery(target, { forcetitle: 'yes' }) : target;
}

/** Leads away from the day's work; the way back stays marked. */
function open({ text, navigate, submenu }: ContextMenuEntry, event: Event): Promise<boolean> {
  return openTarget(navigate, {
    title: text,
    submenu,
    event,
    onEnter() {
      // A tab that opens the same page marks itself again.
      shell.tab = -1;
      workday.leave();
      showWorkflow(false);
      bb.set('submenu', submenu);
    },
  });
}

function entryOf(code: CodeRow): ContextMenuEntry {
  const { paletteClass, customColour } = iconColour(code.cdefapply) ?? { paletteClass: '', customColour: '' };
  const entry: ContextMenuEntry = {
    text: code.cdesc,
    code: code.ccode,
    icon: code.cmethod,
    iconcolor: getSetting('ListViewIconColour').value === 'Multiple' ? customColour : '',
    navigate: rewrite(code.ckeyaction),
    classes: `${code.cdefaultview} ${paletteClass}`.trim(),
    submenu: code.cdefault,
    click: (event) => open(entry, event),
  };
  return entry;
}

/** The entries of a program. Read inside an `effect`, they follow the codes. */
export const contextEntries = (program: string): ContextMenuEntry[] =>
  loadContextLists()
    .filter(({ cprogram }) => cprogram === program)
    .map(entryOf);
