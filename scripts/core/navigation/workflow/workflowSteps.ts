import { bb } from '#session/bb';
import { current } from '#session/current';
import { getMenuEntries, type MenuEntry } from '../menus/menuEntries';

interface Workflow {
  /** The targets of all steps, such as "inventory.html", in their order. */
  url: string[];
  /** The code of the menu entry that was opened last, for each menu, job and diary entry (`progressKeyOf`). */
  lastOpened: Partial<Record<string, string>>;
}

declare module '#session/bb' {
  interface BlackboardValues {
    Workflow: Workflow;
    /** The menu through which "Next >" leads: "Daily", "Jobs" or "Client". */
    WorkflowType: string;
    /** How the menu is drawn: "Daily" and "Client" show the entries as tasks with their state. */
    MenuMode: string;
    /** The name of the open menu. No page shows it yet. */
    NavTitle: string;
    /** The title and the code of the menu entry that has opened the current page. */
    parentmenu: string;
    parentmenucode: string;
    /** The menu or the questionnaire that the same entry names. */
    submenu: string;
    /** The questionnaire to open if neither the page's address nor `submenu` names one. */
    reviewType: string;
  }
}

/** The value is the mode with which the workflow reads the menu. */
const workflowMenus = { Daily: '', Jobs: 'Daily', Client: 'Client' };

export function workflowStepsOf(menu: string): MenuEntry[] {
  const mode = Object.hasOwn(workflowMenus, menu) ? workflowMenus[menu as keyof typeof workflowMenus] : '';
  return getMenuEntries(menu, mode).filter(({ kind }) => kind === 'task' || kind === 'tile');
}

function storeLastOpened(lastOpened: Workflow['lastOpened']): void {
  const url = Object.keys(workflowMenus)
    .flatMap(workflowStepsOf)
    .map(({ menuRow }) => menuRow.ckeyaction);
  bb.set('Workflow', { url, lastOpened });
}

/** Undefined before the first call of `buildWorkflow`. */
export const getStoredWorkflow = (): Workflow | undefined => bb.get('Workflow') || undefined;

const getLastOpened = () => getStoredWorkflow()?.lastOpened ?? {};

/**
 * For the menus of a job and of its customer, the key contains the job and its appointment, because the crew does all
 * steps again at each appointment.
 */
const progressKeyOf = (menu: string): string =>
  menu === 'Daily' ? menu : [menu, current.removal.rnumber, current.diary.ddid].join(' ');

/** The page that opens reads the title and code of the entry, and "Next >" later continues after this entry. */
export function rememberMenuEntry({ menuRow, title }: Pick<MenuEntry, 'menuRow' | 'title'>): void {
  const { ccode: entryCode, cprogram: menu, cdefault: submenu } = menuRow;
  bb.set('submenu', submenu);
  bb.set('parentmenu', title);
  bb.set('parentmenucode', entryCode);
  bb.set('WorkflowType', menu);
  storeLastOpened({ ...getLastOpened(), [progressKeyOf(menu)]: entryCode });
}

/** The index is -1 before the first step. */
export interface WorkflowPosition {
  menu: string;
  steps: MenuEntry[];
  index: number;
}

/** If the open page doesn't belong to any step, returns the last opened step. */
export function currentWorkflowPosition(): WorkflowPosition {
  const menu = bb.get('WorkflowType');
  const steps = workflowStepsOf(menu);
  const indexOf = (entryCode?: string) =>
    entryCode ? steps.findIndex(({ menuRow }) => menuRow.ccode === entryCode) : -1;
  const openIndex = indexOf(bb.get('parentmenucode'));
  if (openIndex >= 0) return { menu, steps, index: openIndex };
  return { menu, steps, index: indexOf(getLastOpened()[progressKeyOf(menu)]) };
}

/** The index is -1 if no step of the daily menu opens the list of jobs. */
export function jobListPosition(): WorkflowPosition {
  const steps = workflowStepsOf('Daily');
  return { menu: 'Daily', steps, index: steps.findIndex(({ menuRow }) => menuRow.ccode === 'DailyJobsStart') };
}

/**
 * With a `menu`, such as "Jobs", "Next >" starts again from the first step of this menu, for example because the user
 * has selected another job.
 */
export async function buildWorkflow(menu?: string): Promise<void> {
  storeLastOpened(menu ? { ...getLastOpened(), [progressKeyOf(menu)]: undefined } : getLastOpened());
}
