import { bb } from '../session/bb';
import type { CodeRow } from '../session/rows';
import { type MenuEntry, menuEntries } from './menuEntries';
import type { Workflow } from './workflowBar';

/** The menus that a working day consists of, and the mode in which the day's work shows them. */
const programs = { Daily: '', Jobs: 'Daily', Client: 'Client' };

/** The steps of a program for the current job: exactly the entries that its menu shows. */
export function stepsOf(program: string): MenuEntry[] {
  const mode = Object.hasOwn(programs, program) ? programs[program as keyof typeof programs] : '';
  return menuEntries(program, mode).filter(({ kind }) => kind === 'task' || kind === 'tile');
}

function store(reached: Workflow['reached']): void {
  const steps = Object.keys(programs).flatMap(stepsOf);
  const workflow: Workflow = {
    url: steps.map(({ code }) => code.ckeyaction),
    submenu: steps.map(({ code }) => code.cdefault),
    type: steps.map(({ code }) => code.cprogram),
    code: steps.map(({ code }) => code),
    title: steps.map(({ title }) => title),
    reached,
  };
  bb.set('Workflow', workflow);
}

const reachedSteps = () => (bb.get<Workflow>('Workflow') || undefined)?.reached ?? {};

export const reachedIn = (program: string): string | undefined => reachedSteps()[program];

/** The step that "< Previous" and "Next >" go on from; without a code, its program starts over. */
export const reachStep = ({ cprogram, ccode }: Pick<CodeRow, 'cprogram'> & Partial<CodeRow>): void =>
  store({ ...reachedSteps(), [cprogram]: ccode });

/** Makes the steps of the day's work known; those of the given program start over, as for a new job. */
export async function buildWorkflow(program?: string): Promise<void> {
  store(program ? { ...reachedSteps(), [program]: undefined } : reachedSteps());
}
