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
    /** How the menu is drawn: "Daily" shows the entries as tasks with their state. */
    MenuMode: string;
    NavTitle: string;
    /** The title and the code of the menu entry that has opened the current page. */
    parentmenu: string;
    parentmenucode: string;
    /** The menu or the questionnaire that the same entry names. */
    submenu: string;
    reviewType: string;
  }
}

/**
 * The menus of a working day: the tasks of the day, the tasks of a job, and the questionnaires for a customer. The
 * value is the mode with which the workflow reads the menu.
 */
const workflowMenus = { Daily: '', Jobs: 'Daily', Client: 'Client' };

/**
 * Returns the steps of a menu, such as "Jobs": the entries that the button "Next >" opens one after the other. They are
 * the same that the menu page shows, without headings and dividers.
 */
export function workflowStepsOf(menu: string): MenuEntry[] {
  const mode = Object.hasOwn(workflowMenus, menu) ? workflowMenus[menu as keyof typeof workflowMenus] : '';
  return getMenuEntries(menu, mode).filter(({ kind }) => kind === 'task' || kind === 'tile');
}

/** Stores the last opened entry of each menu, and updates the list of all steps. */
function storeLastOpened(lastOpened: Workflow['lastOpened']): void {
  const url = Object.keys(workflowMenus)
    .flatMap(workflowStepsOf)
    .map(({ menuRow }) => menuRow.ckeyaction);
  bb.set('Workflow', { url, lastOpened });
}

/** Returns the workflow as `buildWorkflow` has stored it, or undefined before the first call. */
export const getStoredWorkflow = (): Workflow | undefined => bb.get('Workflow') || undefined;

const getLastOpened = () => getStoredWorkflow()?.lastOpened ?? {};

/**
 * Returns the key under which the app remembers the last opened step of a menu. For the menus of a job and of its
 * customer, the key contains the job and its appointment, because the crew does all steps again at each appointment.
 */
const progressKeyOf = (menu: string): string =>
  menu === 'Daily' ? menu : [menu, current.removal.rnumber, current.diary.ddid].join(' ');

/**
 * Remembers which menu entry the user has opened. The page that opens reads the title and code of the entry, and "Next
 * >" later continues after this entry.
 */
export function rememberMenuEntry({ menuRow, title }: Pick<MenuEntry, 'menuRow' | 'title'>): void {
  const { ccode: entryCode, cprogram: menu, cdefault: submenu } = menuRow;
  bb.set('submenu', submenu);
  bb.set('parentmenu', title);
  bb.set('parentmenucode', entryCode);
  bb.set('WorkflowType', menu);
  storeLastOpened({ ...getLastOpened(), [progressKeyOf(menu)]: entryCode });
}

/** A step of a menu, by its index. The index is -1 before the first step. */
export interface WorkflowPosition {
  menu: string;
  steps: MenuEntry[];
  index: number;
}

/** Returns the step whose page is open. If the page doesn't belong to any step, returns the last opened step. */
export function currentWorkflowPosition(): WorkflowPosition {
  const menu = bb.get('WorkflowType');
  const steps = workflowStepsOf(menu);
  const indexOf = (entryCode?: string) =>
    entryCode ? steps.findIndex(({ menuRow }) => menuRow.ccode === entryCode) : -1;
  const openIndex = indexOf(bb.get('parentmenucode'));
  if (openIndex >= 0) return { menu, steps, index: openIndex };
  return { menu, steps, index: indexOf(getLastOpened()[progressKeyOf(menu)]) };
}

/** Returns the step of the daily menu that opens the list of jobs. The index is -1 if the office has no such step. */
export function jobListPosition(): WorkflowPosition {
  const steps = workflowStepsOf('Daily');
  return { menu: 'Daily', steps, index: steps.findIndex(({ menuRow }) => menuRow.ccode === 'DailyJobsStart') };
}

/**
 * Stores the steps that "Next >" opens one after the other. With a `menu`, such as "Jobs", "Next >" starts again from
 * the first step of this menu, for example because the user has selected another job.
 */
export async function buildWorkflow(menu?: string): Promise<void> {
  storeLastOpened(menu ? { ...getLastOpened(), [progressKeyOf(menu)]: undefined } : getLastOpened());
}
