import { message } from '#core/view/dialogs/message';
import { parseAddress } from '#core/view/pages/address';
import { currentVisit } from '#core/view/pages/visit';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { events } from '#session/events';
import { dates } from '#session/formats/dates';
import { resumeDiaryEntry } from '../chooseDiaryEntry';
import { goBack } from '../history/back';
import { lockNavigation } from '../history/clientLock';
import { toPage } from '../history/openPage';
import { isBlockingTask, type MenuEntry } from '../menus/menuEntries';
import { isPageTarget } from '../menus/targets';
import { loadDayTasks } from './dayTasks';
import { openMenuEntry } from './openMenuEntry';
import {
  buildWorkflow,
  currentWorkflowPosition,
  jobListPosition,
  rememberMenuEntry,
  storedWorkflow,
  type WorkflowPosition,
  workflowStepsOf,
} from './workflowSteps';

declare module '#session/events' {
  interface AppEvents {
    /** The tasks of the diary's last entry have been walked, and the day goes on without another look at the diary. */
    lastEntryWalked: { tableID: number };
  }
}

let isWalking = false;

const overrides = () => currentVisit().frameOptions.workflow;

const codesOfReviews = ['DailyStart', 'DailyReady', 'DailyVehicleStart'];

const isReview = ({ code: { ccode, ckeyaction } }: MenuEntry): boolean =>
  parseAddress(ckeyaction).name === 'review' || ccode.startsWith('Client') || codesOfReviews.includes(ccode);

/** Finishes what the user leaves, and answers whether he may go on. */
async function finish(step: MenuEntry): Promise<boolean> {
  const { ccode, cprogram } = step.code;
  if (isReview(step)) {
    if (await overrides().complete?.()) return true;
  } else await remcost.finishPendingTask(cprogram);
  if (!isSettingOn('WorkflowOrderEnforced')) return true;
  await loadDayTasks();
  const now = workflowStepsOf(cprogram).find(({ code }) => code.ccode === ccode);
  return !now || !isBlockingTask(now);
}

type Way = 1 | -1;

async function openStep(step: MenuEntry, way: Way): Promise<void> {
  // A link or an operation leaves the user where he is: the next press goes on from there all the same.
  if (!isPageTarget(step.code.ckeyaction, step.code.cdefault)) rememberMenuEntry(step);
  await openMenuEntry(step, { isReturn: way < 0 });
}

/** Whether the diary lists another job in this direction. Before it has listed any, the user looks there himself. */
function hasOtherJob(way: Way): boolean {
  const entries = bb.get('diaries') || [];
  return entries.at(way > 0 ? -1 : 0) !== current.diary.ddid;
}

/** From the ends of a job's tasks the way leads back to the list of jobs, and past that when nothing is left there. */
async function leaveJob(way: Way): Promise<void> {
  const place = jobListPosition();
  const step = place.steps[place.index];
  if (!step) return;
  await buildWorkflow('Jobs');
  if (hasOtherJob(way)) return openStep(step, way);
  if (way > 0) {
    events.emit('lastEntryWalked', { tableID: current.diary.tableID });
    await remcost.updateTask(step.code.ccode, dates.toDefault(dates.workDay()), 'Y', loadDayTasks, place.program);
  }
  await walkFrom(place, way);
}

/** The last task need not be the last that is done. */
async function hasOpenTasks(program: string): Promise<boolean> {
  await loadDayTasks();
  return workflowStepsOf(program).some(isBlockingTask);
}

async function walkFrom({ program, steps, index }: WorkflowPosition, way: Way): Promise<void> {
  const step = steps[index + way];
  if (step) return openStep(step, way);
  if (way < 0) void message.alert('You are on the First Task', { title: 'Navigation Unavailable' });
  else void message.alert('You are on the Last Task', { title: (await hasOpenTasks(program)) ? '' : 'Tasks Complete' });
  if (program === 'Jobs') await leaveJob(way);
}

const refuse = (): void => void message.alert('This page is Locked', { title: 'Locked Page' });

/** Nothing is finished by leaving a customer's page before the password is given; his answers speak for themselves. */
async function goOn(): Promise<void> {
  const place = currentWorkflowPosition();
  const left = place.steps[place.index];
  const isAsked = !!left && isReview(left);
  if (isAsked && !(await finish(left))) return refuse();
  const leave = async () => (left && !isAsked && !(await finish(left)) ? refuse() : walkFrom(place, 1));
  const next = place.steps[place.index + 1]?.code.ckeyaction;
  const isOver = next === undefined && place.program !== 'Jobs';
  if (isOver || !lockNavigation(() => walk(leave), next ?? '')) await leave();
}

const goBackwards = (): Promise<void> => walkFrom(currentWorkflowPosition(), -1);

/** One walk at a time: a second press in a hurry must not skip a task. */
async function walk(way: () => Promise<void>): Promise<void> {
  if (isWalking || !storedWorkflow()) return;
  isWalking = true;
  try {
    if (bb.get('WorkflowType') === 'Jobs') await resumeDiaryEntry();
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
  hasOpenTasks,

  /** The "Next >" button. */
  getNext: (): Promise<void> => walk(goOn),

  /** The "< Previous" button. */
  getPrevious(): unknown {
    const { prev } = overrides();
    if (prev === 'back') return goBack();
    return prev ? toPage(prev) : walk(goBackwards);
  },
};

/** A task is done once its page was seen; but answers speak for themselves, and a menu has tasks of its own. */
events.on('pageSeen', (name) => {
  if (name !== 'review' && name !== 'menu') void remcost.finishPendingTask(bb.get('WorkflowType'));
});
