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
import { FINISHED, loadDayTasks } from './dayTasks';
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
     * "Next >" has led from the tasks of the last diary entry to the next task of the day. The list of the diary, which
     * normally completes the entry, isn't opened again.
     */
    lastEntryWalked: { tableID: number };
  }
}

/** Whether the app is still processing a tap on "Next >" or "< Previous". */
let isChangingStep = false;

/** Returns what the current page has set for "Next >" and "< Previous", such as another page for "< Previous". */
const getOverrides = () => currentVisit().frameOptions.workflow;

/** Menu entries that open a questionnaire although their address may not say so. */
const reviewMenuCodes = ['DailyStart', 'DailyReady', 'DailyVehicleStart'];

/** Whether a step opens a questionnaire. */
const isReview = ({ code: { ccode: menuCode, ckeyaction: address } }: MenuEntry): boolean =>
  parseAddress(address).name === 'review' || menuCode.startsWith('Client') || reviewMenuCodes.includes(menuCode);

/**
 * Marks the task that the user leaves as finished. A questionnaire is only finished if all answers are there. Returns
 * false if the user has to stay, because the task is unfinished and the office enforces the order of the tasks.
 */
async function finishStep(step: MenuEntry): Promise<boolean> {
  const { ccode: menuCode, cprogram: menu } = step.code;
  if (isReview(step)) {
    const isCompleted = await getOverrides().complete?.();
    if (isCompleted) return true;
  } else await remcost.finishPendingTask(menu);
  const isOrderEnforced = isSettingOn('WorkflowOrderEnforced');
  if (!isOrderEnforced) return true;
  await loadDayTasks();
  const updatedStep = workflowStepsOf(menu).find(({ code }) => code.ccode === menuCode);
  return !updatedStep || !isBlockingTask(updatedStep);
}

// The directions in which the user moves through the steps. They are added to the index of the current step.
const NEXT = 1;
const PREVIOUS = -1;
type Direction = typeof NEXT | typeof PREVIOUS;

/** Opens a step of the workflow. A finished task stays finished if the user only goes back to it. */
async function openStep(step: MenuEntry, direction: Direction): Promise<void> {
  const { ckeyaction: target, cdefault: submenu } = step.code;
  // A web page or an operation opens no page of the app. Remember the step, so that the next tap continues after it.
  if (!isPageTarget(target, submenu)) rememberMenuEntry(step);
  await openMenuEntry(step, { isReturn: direction === PREVIOUS });
}

/**
 * Whether the diary lists another entry after the current one, or before it if the direction is `PREVIOUS`. Also
 * returns true if the user hasn't opened the diary yet, because they have to look there first.
 */
function hasOtherDiaryEntry(direction: Direction): boolean {
  const listedEntryIds = bb.get('diaries') || [];
  const outermostId = listedEntryIds.at(direction === NEXT ? -1 : 0);
  return outermostId !== current.diary.ddid;
}

/**
 * Leads on when the user leaves the task menu of a job, after its last task or before its first one. Opens the list of
 * jobs, so that the user can select the next one. If there is no other job in this direction, continues with the tasks
 * of the day.
 */
async function leaveJobMenu(direction: Direction): Promise<void> {
  const listPosition = jobListPosition();
  const jobListStep = listPosition.steps[listPosition.index];
  if (!jobListStep) return;
  await buildWorkflow('Jobs');
  if (hasOtherDiaryEntry(direction)) return openStep(jobListStep, direction);
  if (direction === NEXT) {
    // All jobs are done, so the task "list of jobs" is finished.
    events.emit('lastEntryWalked', { tableID: current.diary.tableID });
    const today = dates.toDefault(dates.workDay());
    await remcost.updateTask(jobListStep.code.ccode, today, FINISHED, loadDayTasks, listPosition.menu);
  }
  await moveFrom(listPosition, direction);
}

/** Whether a menu still has unfinished tasks. The user may have skipped some before the last one. */
async function hasOpenTasks(menu: string): Promise<boolean> {
  await loadDayTasks();
  return workflowStepsOf(menu).some(isBlockingTask);
}

/**
 * Opens the next or the previous step of a menu. If there is none, tells the user that this is the last or first task.
 * After the tasks of a job, then leads on to the next job or to the other tasks of the day.
 */
async function moveFrom({ menu, steps, index }: WorkflowPosition, direction: Direction): Promise<void> {
  const step = steps[index + direction];
  if (step) return openStep(step, direction);
  if (direction === PREVIOUS) void message.alert('You are on the First Task', { title: 'Navigation Unavailable' });
  else void message.alert('You are on the Last Task', { title: (await hasOpenTasks(menu)) ? '' : 'Tasks Complete' });
  if (menu === 'Jobs') await leaveJobMenu(direction);
}

const showLockedMessage = (): void => void message.alert('This page is Locked', { title: 'Locked Page' });

/**
 * Does what the button "Next >" does: finishes the current task and opens the next one. If a customer holds the device,
 * the crew has to enter a password before that. Only a questionnaire is finished without the password, because this
 * depends on nothing but the answers.
 */
async function goToNextStep(): Promise<void> {
  const position = currentWorkflowPosition();
  const currentStep = position.steps[position.index];
  const isAtReview = !!currentStep && isReview(currentStep);
  if (isAtReview && !(await finishStep(currentStep))) return showLockedMessage();
  const finishAndMoveOn = async () => {
    const needsFinishing = currentStep && !isAtReview;
    if (needsFinishing && !(await finishStep(currentStep))) return showLockedMessage();
    return moveFrom(position, NEXT);
  };
  const nextTarget = position.steps[position.index + 1]?.code.ckeyaction;
  // At the end of a menu the user stays on the page, unless it is the menu of a job.
  const willStay = nextTarget === undefined && position.menu !== 'Jobs';
  // If a password is needed, `lockNavigation` moves on once the user has entered it.
  const isPasswordNeeded = !willStay && lockNavigation(() => changeStep(finishAndMoveOn), nextTarget ?? '');
  if (!isPasswordNeeded) await finishAndMoveOn();
}

const goToPreviousStep = (): Promise<void> => moveFrom(currentWorkflowPosition(), PREVIOUS);

/**
 * Runs a change of the step after a tap on "Next >" or "< Previous". Ignores a second tap while the first one is still
 * being processed, because it would skip a task.
 */
async function changeStep(change: () => Promise<void>): Promise<void> {
  const isWorkflowReady = !!getStoredWorkflow();
  if (isChangingStep || !isWorkflowReady) return;
  isChangingStep = true;
  try {
    const isInJobMenu = bb.get('WorkflowType') === 'Jobs';
    if (isInJobMenu) await resumeDiaryEntry();
    await change();
  } catch (error) {
    remcost.err(error);
  } finally {
    isChangingStep = false;
  }
}

/** Leads the user from task to task: through those of the day, of a job or of a customer. Is part of `navigate`. */
export const workflow = {
  buildWorkflow,
  hasOpenTasks,

  /** Is called for the "Next >" button. */
  getNext: (): Promise<void> => changeStep(goToNextStep),

  /** Is called for the "< Previous" button. The page may have set another page for this button, or "back". */
  getPrevious(): unknown {
    const { prev: previousPage } = getOverrides();
    if (previousPage === 'back') return goBack();
    return previousPage ? toPage(previousPage) : changeStep(goToPreviousStep);
  },
};

/**
 * Finishes a task when the user leaves its page. Questionnaires are finished by their answers, and menus by the tasks
 * that they contain.
 */
events.on('pageSeen', (page) => {
  if (page !== 'review' && page !== 'menu') void remcost.finishPendingTask(bb.get('WorkflowType'));
});
