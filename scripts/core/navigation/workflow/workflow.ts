import { message } from '#core/view/layers/message';
import { readAddress } from '#core/view/pages/address';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { goBack } from '../history/back';
import { toPage } from '../history/openPage';
import { isInTheWay, type MenuEntry } from '../menus/menuEntries';
import { opensPage } from '../menus/targets';
import { loadTasks } from './dayTasks';
import { openEntry } from './openEntry';
import {
  buildWorkflow,
  knownWorkflow,
  type Place,
  parentOf,
  rememberEntry,
  stepsOf,
  whereabouts,
} from './workflowSteps';

interface Overrides {
  /** "back", or a page address. */
  prev?: string;
  next?(): unknown;
}

let overrides: Overrides = {};
let completeReview: () => Promise<unknown> = async () => undefined;
let isWalking = false;

/** Takes the test of the review on screen: it finishes the pending task, and answers true, when nothing is left to answer. */
export function useReview(complete: typeof completeReview): void {
  completeReview = complete;
}

const codesOfReviews = ['DailyStart', 'DailyReady', 'DailyVehicleStart'];

const isReview = ({ code: { ccode, ckeyaction } }: MenuEntry): boolean =>
  readAddress(ckeyaction).name === 'review' || ccode.startsWith('Client') || codesOfReviews.includes(ccode);

/** Finishes what the user leaves, and answers whether he may go on. */
async function finish(step: MenuEntry): Promise<boolean> {
  const { ccode, cprogram } = step.code;
  if (isReview(step)) {
    if (await completeReview()) return true;
  } else await remcost.confirmTask(false, cprogram);
  if (getSetting('WorkflowOrderEnforced').value !== 'Yes') return true;
  await loadTasks();
  const now = stepsOf(cprogram).find(({ code }) => code.ccode === ccode);
  return !now || !isInTheWay(now);
}

type Way = 1 | -1;

async function openStep(step: MenuEntry, way: Way): Promise<void> {
  // A link or an operation leaves the user where he is: the next press goes on from there all the same.
  if (!opensPage(step.code.ckeyaction, step.code.cdefault)) rememberEntry(step);
  await openEntry(step, { isReturn: way < 0 });
}

/** Whether the diary lists another job in this direction. Before it has listed any, the user looks there himself. */
function hasOtherJob(way: Way): boolean {
  const entries = bb.get<string[]>('diaries') || [];
  return entries.at(way > 0 ? -1 : 0) !== current.diary.ddid;
}

/**
 * From the ends of a program the way leads back to the step above it, and past that when nothing is left there.
 * A customer gives the phone back at the end of his questions, not at their beginning.
 */
async function leaveProgram(program: string, way: Way): Promise<void> {
  const parent = program === 'Client' && way < 0 ? undefined : parentOf(program);
  const step = parent?.steps[parent.at];
  if (!parent || !step) return;
  await buildWorkflow(program);
  if (program === 'Jobs' && hasOtherJob(way)) return openStep(step, way);
  if (way > 0) await remcost.updateTask(step.code.ccode, dates.toDefault(), 'Y', loadTasks, parent.program);
  await walkFrom(parent, way);
}

async function walkFrom({ program, steps, at }: Place, way: Way): Promise<void> {
  const step = steps[at + way];
  if (step) return openStep(step, way);
  if (way > 0) void message.alert('You are on the Last Task', { title: 'Tasks Complete' });
  else void message.alert('You are on the First Task', { title: 'Navigation Unavailable' });
  await leaveProgram(program, way);
}

function refuse({ title }: MenuEntry): void {
  const why = translate('Please finish "%1" first.', title);
  void message.alert(`${translate('This page is Locked')}\n${why}`, { title: 'Locked Page' });
}

async function goOn(): Promise<void> {
  const place = whereabouts();
  const left = place.steps[place.at];
  if (left && !(await finish(left))) refuse(left);
  else await walkFrom(place, 1);
}

const goBackwards = (): Promise<void> => walkFrom(whereabouts(), -1);

/** One walk at a time: a second press in a hurry must not skip a task. */
async function walk(way: () => Promise<void>): Promise<void> {
  if (isWalking || !knownWorkflow()) return;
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
