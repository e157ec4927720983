import { bb } from '#session/bb';
import { current } from '#session/current';
import { type MenuEntry, menuEntries } from '../menus/menuEntries';

interface Workflow {
  /** Where the task steps of all menu programs lead, in their order. */
  url: string[];
  /** For each walk, the `ccode` of the step that was opened last; none before the first. */
  reached: Partial<Record<string, string>>;
}

declare module '#session/bb' {
  interface BlackboardValues {
    Workflow: Workflow;
    /** The program that is being walked, and the mode in which its menu is drawn. */
    WorkflowType: string;
    MenuMode: string;
    NavTitle: string;
    /** Of the entry that opened the page on screen: its title, its code, and its sub-menu or questionnaire. */
    parentmenu: string;
    parentmenucode: string;
    submenu: string;
    reviewType: string;
  }
}

/** The menus that a working day consists of, and the mode in which the day's work shows them. */
const programs = { Daily: '', Jobs: 'Daily', Client: 'Client' };

/** The steps of a program for the current job: exactly the entries that its menu shows. */
export function workflowStepsOf(program: string): MenuEntry[] {
  const mode = Object.hasOwn(programs, program) ? programs[program as keyof typeof programs] : '';
  return menuEntries(program, mode).filter(({ kind }) => kind === 'task' || kind === 'tile');
}

function store(reached: Workflow['reached']): void {
  const url = Object.keys(programs)
    .flatMap(workflowStepsOf)
    .map(({ code }) => code.ckeyaction);
  bb.set('Workflow', { url, reached });
}

/** The steps as they were made known last. */
export const storedWorkflow = (): Workflow | undefined => bb.get('Workflow') || undefined;

const reachedSteps = () => storedWorkflow()?.reached ?? {};

/** The day is walked once; the tasks of a job and of its customer at every visit anew. */
const walkOf = (program: string): string =>
  program === 'Daily' ? program : [program, current.removal.rnumber, current.diary.ddid].join(' ');

/** What a page reads about the entry that opened it, and the walk that goes on from there. */
export function rememberMenuEntry({ code, title }: Pick<MenuEntry, 'code' | 'title'>): void {
  bb.set('submenu', code.cdefault);
  bb.set('parentmenu', title);
  bb.set('parentmenucode', code.ccode);
  bb.set('WorkflowType', code.cprogram);
  store({ ...reachedSteps(), [walkOf(code.cprogram)]: code.ccode });
}

/** A step among those of its program; -1 stands before the first. */
export interface WorkflowPosition {
  program: string;
  steps: MenuEntry[];
  index: number;
}

/** Where the user is: at the step on screen, or else at the one that he opened last. */
export function currentWorkflowPosition(): WorkflowPosition {
  const program = bb.get('WorkflowType');
  const steps = workflowStepsOf(program);
  const placeOf = (wanted?: string) => (wanted ? steps.findIndex(({ code }) => code.ccode === wanted) : -1);
  const onScreen = placeOf(bb.get('parentmenucode'));
  return { program, steps, index: onScreen < 0 ? placeOf(reachedSteps()[walkOf(program)]) : onScreen };
}

/** The step of the day that lists the jobs; -1 where the office has none. */
export function jobListPosition(): WorkflowPosition {
  const steps = workflowStepsOf('Daily');
  return { program: 'Daily', steps, index: steps.findIndex(({ code }) => code.ccode === 'DailyJobsStart') };
}

/** Makes the steps of the day's work known; those of the given program start over, as for a new job. */
export async function buildWorkflow(program?: string): Promise<void> {
  store(program ? { ...reachedSteps(), [walkOf(program)]: undefined } : reachedSteps());
}
