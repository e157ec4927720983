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
  getStoredWorkflow,
  jobListPosition,
  rememberMenuEntry,
  type WorkflowPosition,
  workflowStepsOf,
} from './workflowSteps';

declare module '#session/events' {
  interface AppEvents {
    /**
     * "Next >" has led past the tasks of the diary's last entry, to the next task of the day. The diary isn't opened
     * again.
     */
    lastEntryWalked: { tableID: number };
  }
}

/** Whether "Next >" or "< Previous" is still at work. */
let isChangingStep = false;

/** What the current page has set for the two buttons, such as another page for "< Previous". */
const getOverrides = () => currentVisit().frameOptions.workflow;

/** Menu entries that open a questionnaire although their address may not say so. */
const reviewMenuCodes = ['DailyStart', 'DailyReady', 'DailyVehicleStart'];

const isReview = ({ code: { ccode, ckeyaction } }: MenuEntry): boolean =>
  parseAddress(ckeyaction).name === 'review' || ccode.startsWith('Client') || reviewMenuCodes.includes(ccode);

/**
 * Marks the task that the user leaves as finished. A questionnaire is only finished if no answer is missing. Returns
 * false if the office enforces the order of the tasks and this one is unfinished: the user then has to stay.
 */
async function finishStep(step: MenuEntry): Promise<boolean> {
  const { ccode, cprogram } = step.code;
  if (isReview(step)) {
    if (await getOverrides().complete?.()) return true;
  } else await remcost.finishPendingTask(cprogram);
  if (!isSettingOn('WorkflowOrderEnforced')) return true;
  await loadDayTasks();
  const updatedStep = workflowStepsOf(cprogram).find(({ code }) => code.ccode === ccode);
  return !updatedStep || !isBlockingTask(updatedStep);
}

/** 1 for "Next >", -1 for "< Previous". */
type Direction = 1 | -1;

async function openStep(step: MenuEntry, direction: Direction): Promise<void> {
  // A web page or an operation opens no page of the app. Remember the step, so that the next press continues after it.
  if (!isPageTarget(step.code.ckeyaction, step.code.cdefault)) rememberMenuEntry(step);
  await openMenuEntry(step, { isReturn: direction < 0 });
}

/**
 * Whether the diary lists another entry before or after the current one. Also returns true if the diary has listed
 * nothing yet, because the user then has to look there.
 */
function hasOtherEntry(direction: Direction): boolean {
  const listedEntryIds = bb.get('diaries') || [];
  return listedEntryIds.at(direction > 0 ? -1 : 0) !== current.diary.ddid;
}

/**
 * Leads on from the last task of a job, or back from the first. Opens the list of jobs, so that the user can select
 * another one. If the list has no other one in this `direction` (1 or -1), continues with the task of the day after or
 * before it.
 */
async function leaveJobMenu(direction: Direction): Promise<void> {
  const listPosition = jobListPosition();
  const listStep = listPosition.steps[listPosition.index];
  if (!listStep) return;
  await buildWorkflow('Jobs');
  if (hasOtherEntry(direction)) return openStep(listStep, direction);
  if (direction > 0) {
    events.emit('lastEntryWalked', { tableID: current.diary.tableID });
    const today = dates.toDefault(dates.workDay());
    await remcost.updateTask(listStep.code.ccode, today, 'Y', loadDayTasks, listPosition.program);
  }
  await moveFrom(listPosition, direction);
}

/** Whether a menu still has unfinished tasks. The user may have skipped some before the last one. */
async function hasOpenTasks(program: string): Promise<boolean> {
  await loadDayTasks();
  return workflowStepsOf(program).some(isBlockingTask);
}

/**
 * Opens the next step (`direction` is 1) or the previous one (-1). At the last or first step of the menu, tells the
 * user so. From the menu of a job, the way then leads on to the other tasks of the day.
 */
async function moveFrom({ program, steps, index }: WorkflowPosition, direction: Direction): Promise<void> {
  const step = steps[index + direction];
  if (step) return openStep(step, direction);
  if (direction < 0) void message.alert('You are on the First Task', { title: 'Navigation Unavailable' });
  else void message.alert('You are on the Last Task', { title: (await hasOpenTasks(program)) ? '' : 'Tasks Complete' });
  if (program === 'Jobs') await leaveJobMenu(direction);
}

const showLockedMessage = (): void => void message.alert('This page is Locked', { title: 'Locked Page' });

/**
 * Does what "Next >" does: finishes the current task and opens the next one. If a customer holds the device, asks for
 * the password first. Only a questionnaire is finished before that, because it depends on its answers alone.
 */
async function goToNextStep(): Promise<void> {
  const position = currentWorkflowPosition();
  const currentStep = position.steps[position.index];
  const isAtReview = !!currentStep && isReview(currentStep);
  if (isAtReview && !(await finishStep(currentStep))) return showLockedMessage();
  const leaveStep = async () => {
    if (currentStep && !isAtReview && !(await finishStep(currentStep))) return showLockedMessage();
    return moveFrom(position, 1);
  };
  const nextTarget = position.steps[position.index + 1]?.code.ckeyaction;
  // At the end of a menu the user stays on the page, unless it is the menu of a job.
  const willStay = nextTarget === undefined && position.program !== 'Jobs';
  if (willStay || !lockNavigation(() => changeStep(leaveStep), nextTarget ?? '')) await leaveStep();
}

const goToPreviousStep = (): Promise<void> => moveFrom(currentWorkflowPosition(), -1);

/** Runs one change of the step at a time. Ignores a second press meanwhile, because it would skip a task. */
async function changeStep(change: () => Promise<void>): Promise<void> {
  if (isChangingStep || !getStoredWorkflow()) return;
  isChangingStep = true;
  try {
    if (bb.get('WorkflowType') === 'Jobs') await resumeDiaryEntry();
    await change();
  } catch (error) {
    remcost.err(error);
  } finally {
    isChangingStep = false;
  }
}

/** Leads the user through the tasks of the day, of a job or of a customer. Is part of `navigate`. */
export const workflow = {
  buildWorkflow,
  hasOpenTasks,

  /** Is called for the "Next >" button. */
  getNext: (): Promise<void> => changeStep(goToNextStep),

  /** Is called for the "< Previous" button. */
  getPrevious(): unknown {
    const { prev } = getOverrides();
    if (prev === 'back') return goBack();
    return prev ? toPage(prev) : changeStep(goToPreviousStep);
  },
};

/**
 * Finishes a task when the user leaves its page. Questionnaires are finished by their answers, and menus by the tasks
 * that they contain.
 */
events.on('pageSeen', (name) => {
  if (name !== 'review' && name !== 'menu') void remcost.finishPendingTask(bb.get('WorkflowType'));
});
