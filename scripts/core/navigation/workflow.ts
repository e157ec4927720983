import { remcost } from '../../database/records/remcost';
import { bb } from '../session/bb';
import { getSetting } from '../session/codes';
import { current } from '../session/current';
import { translate } from '../session/translation';
import { message } from '../view/message';
import { readAddress } from '../view/pagesAddress';
import { goBack } from './back';
import { loadTasks } from './dayTasks';
import { isInTheWay, type MenuEntry } from './menuEntries';
import { openEntry, rememberEntry } from './openEntry';
import { toPage } from './openPage';
import { shownMenu } from './shownMenu';
import { opensPage } from './targets';
import { buildWorkflow, reachedIn, reachStep, stepsOf } from './workflowSteps';

interface Overrides {
  /** "back", or a page address. */
  prev?: string;
  next?(): unknown;
}

let overrides: Overrides = {};
let completeReview: () => Promise<unknown> = async () => {};
let isWalking = false;

/** Takes the test of the review on screen: it finishes the pending task when every question has its answer. */
export function useReview(complete: typeof completeReview): void {
  completeReview = complete;
}

const codesOfReviews = ['DailyStart', 'DailyReady', 'DailyVehicleStart'];

const isReview = ({ code: { ccode, ckeyaction } }: MenuEntry): boolean =>
  readAddress(ckeyaction).name === 'review' || ccode.startsWith('Client') || codesOfReviews.includes(ccode);

/** The steps of the program at work, and the place of the one on screen; -1 before the first. */
function whereabouts(program: string): { steps: MenuEntry[]; at: number } {
  const steps = stepsOf(program);
  const placeOf = (wanted?: string) => (wanted ? steps.findIndex(({ code }) => code.ccode === wanted) : -1);
  const onScreen = placeOf(bb.get('parentmenucode'));
  return { steps, at: onScreen < 0 ? placeOf(reachedIn(program)) : onScreen };
}

/** Finishes what the user leaves, and answers whether he may go on. */
async function finish(step: MenuEntry, program: string): Promise<boolean> {
  await (isReview(step) ? completeReview() : remcost.confirmTask(false, program));
  if (getSetting('WorkflowOrderEnforced').value !== 'Yes') return true;
  await loadTasks();
  const now = stepsOf(program).find(({ code }) => code.ccode === step.code.ccode);
  return !now || !isInTheWay(now);
}

async function openStep(step: MenuEntry): Promise<void> {
  // A link or an operation leaves the user where he is: the next press goes on from there all the same.
  if (!opensPage(step.code.ckeyaction, step.code.cdefault)) rememberEntry(step);
  await openEntry(step);
}

/** From the ends of a job's tasks the way leads back to the day's list of jobs, or past it when there is no other job. */
async function leaveJob(towards: 'previous' | 'next'): Promise<void> {
  const parent = stepsOf('Daily').find(({ code }) => code.ccode === 'DailyJobsStart');
  if (!parent) return;
  reachStep({ cprogram: 'Jobs' });
  rememberEntry(parent);
  bb.set('submenu', '');
  bb.set('WorkflowType', 'Daily');
  shownMenu.type = 'Daily';
  const entries = bb.get<string[]>('diaries') || [];
  const edge = towards === 'next' ? entries.at(-1) : entries[0];
  if (!edge || edge !== current.diary.ddid) await openStep(parent);
  else await (towards === 'next' ? goOn() : goBackwards());
}

function refuse({ title }: MenuEntry): void {
  const why = translate('Please finish "%1" first.', title);
  void message.alert(`${translate('This page is Locked')}\n${why}`, { title: 'Locked Page' });
}

async function goOn(): Promise<void> {
  const program = bb.get<string>('WorkflowType');
  const { steps, at } = whereabouts(program);
  const left = steps[at];
  if (left && !(await finish(left, program))) {
    refuse(left);
    return;
  }
  const next = steps[at + 1];
  if (next) {
    await openStep(next);
    return;
  }
  void message.alert('You are on the Last Task', { title: 'Tasks Complete' });
  if (program === 'Jobs') await leaveJob('next');
}

async function goBackwards(): Promise<void> {
  const program = bb.get<string>('WorkflowType');
  const { steps, at } = whereabouts(program);
  const previous = steps[at - 1];
  if (previous) {
    await openStep(previous);
    return;
  }
  void message.alert('You are on the First Task', { title: 'Navigation Unavailable' });
  if (program === 'Jobs') await leaveJob('previous');
}

/** One walk at a time: a second press in a hurry must not skip a task. */
async function walk(way: () => Promise<void>): Promise<void> {
  if (isWalking || !bb.get('Workflow')) return;
  isWalking = true;
  try {
    await way();
  } catch (error) {
    remcost.err(error);
  } finally {
    isWalking = false;
  }
}

/** The walk through the tasks of the day, of a job or of a customer; part of `navigate`. */
export const workflow = {
  buildWorkflow,

  /** The "Next >" button. */
  getNext: (): unknown => (overrides.next ? overrides.next() : walk(goOn)),

  /** The "< Previous" button. */
  getPrevious(): unknown {
    if (overrides.prev === 'back') return goBack();
    return overrides.prev ? toPage(overrides.prev) : walk(goBackwards);
  },

  /** A screen gives the two buttons a meaning of its own; without one, they walk the tasks again. */
  setWorkflow(own: Overrides = {}): void {
    overrides = { ...own };
  },
};
