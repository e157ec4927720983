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

/** The menus of a working day. The value is the mode in which the workflow reads the menu. */
const workflowMenus = { Daily: '', Jobs: 'Daily', Client: 'Client' };

/**
 * Returns the entries of a menu that "Next >" opens one after the other. They are the same that the menu page shows.
 */
export function workflowStepsOf(program: string): MenuEntry[] {
  const mode = Object.hasOwn(workflowMenus, program) ? workflowMenus[program as keyof typeof workflowMenus] : '';
  return getMenuEntries(program, mode).filter(({ kind }) => kind === 'task' || kind === 'tile');
}

function storeWorkflow(lastOpened: Workflow['lastOpened']): void {
  const url = Object.keys(workflowMenus)
    .flatMap(workflowStepsOf)
    .map(({ code }) => code.ckeyaction);
  bb.set('Workflow', { url, lastOpened });
}

/** Returns the workflow as `buildWorkflow` has stored it, or undefined before the first call. */
export const getStoredWorkflow = (): Workflow | undefined => bb.get('Workflow') || undefined;

const getLastOpened = () => getStoredWorkflow()?.lastOpened ?? {};

/**
 * Returns the key under which the last opened step of a menu is stored. The menus of a job and of its customer start
 * over with each diary entry, the menu of the day doesn't.
 */
const progressKeyOf = (program: string): string =>
  program === 'Daily' ? program : [program, current.removal.rnumber, current.diary.ddid].join(' ');

/**
 * Remembers which menu entry the user has opened. The page that opens reads its title and code, and "Next >" continues
 * from this entry.
 */
export function rememberMenuEntry({ code, title }: Pick<MenuEntry, 'code' | 'title'>): void {
  bb.set('submenu', code.cdefault);
  bb.set('parentmenu', title);
  bb.set('parentmenucode', code.ccode);
  bb.set('WorkflowType', code.cprogram);
  storeWorkflow({ ...getLastOpened(), [progressKeyOf(code.cprogram)]: code.ccode });
}

/** A step of a menu, by its index. The index is -1 before the first step. */
export interface WorkflowPosition {
  program: string;
  steps: MenuEntry[];
  index: number;
}

/** Returns the step whose page is open. If the page belongs to no step, returns the step that was opened last. */
export function currentWorkflowPosition(): WorkflowPosition {
  const program = bb.get('WorkflowType');
  const steps = workflowStepsOf(program);
  const indexOf = (menuCode?: string) => (menuCode ? steps.findIndex(({ code }) => code.ccode === menuCode) : -1);
  const openIndex = indexOf(bb.get('parentmenucode'));
  return { program, steps, index: openIndex < 0 ? indexOf(getLastOpened()[progressKeyOf(program)]) : openIndex };
}

/** Returns the step of the day that opens the list of jobs. Its index is -1 if the office has no such step. */
export function jobListPosition(): WorkflowPosition {
  const steps = workflowStepsOf('Daily');
  return { program: 'Daily', steps, index: steps.findIndex(({ code }) => code.ccode === 'DailyJobsStart') };
}

/** Collects the steps of the day's work again. The steps of the given menu start over, for example for another job. */
export async function buildWorkflow(program?: string): Promise<void> {
  storeWorkflow(program ? { ...getLastOpened(), [progressKeyOf(program)]: undefined } : getLastOpened());
}
