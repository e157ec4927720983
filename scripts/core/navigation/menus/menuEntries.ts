import { parseAddress } from '#core/view/pages/address';
import { isAllowed, isForCurrentJobType } from '#records/codes/codeFilters';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { ReferenceRow } from '#session/rows';
import { getQuestionnaireStatuses, STARTED, type TaskStatus, taskOf } from '../workflow/dayTasks';
import { isMenuEntryHidden } from './hiddenEntries';
import { compareByCharacter, menuCodes } from './menuList';
import { parseMenuTarget } from './targets';

/** The user reads this text, translated. */
export type TaskState = 'Finished' | 'Started' | 'Locked' | '';

export interface MenuEntry {
  kind: 'heading' | 'divider' | 'tile' | 'task';
  menuRow: ReferenceRow;
  /** A task has its number in front: "3. Inventory". */
  title: string;
  state: TaskState;
  /** The row ID of today's task, or undefined if the entry has none. */
  taskId?: number;
}

const sortNumberOf = ({ csort: position }: ReferenceRow): number => Number.parseInt(position, 10) || 0;

const compareMenuCodes = (a: ReferenceRow, b: ReferenceRow): number =>
  sortNumberOf(a) - sortNumberOf(b) || compareByCharacter(a.csort, b.csort) || compareByCharacter(a.cdesc, b.cdesc);

function isForCurrentJob(code: ReferenceRow): boolean {
  const { rtype: jobType, rbrch: branch } = current.removal;
  return (!jobType || isForCurrentJobType(code)) && (!branch || isAllowed(code.cbranches, branch));
}

const getMenuCodes = (menu: string): ReferenceRow[] =>
  menuCodes()
    .filter(({ cprogram: menuOfEntry }) => menuOfEntry === menu)
    .filter(isForCurrentJob)
    .sort(compareMenuCodes);

const stateTexts: Record<TaskStatus, TaskState> = { '': '', S: 'Started', Y: 'Finished' };

/**
 * If the office enforces the order of the tasks, an unfinished task locks those after it. Entries that can't be
 * finished never lock others: entries without a task for today, and entries that don't open a page of the app, such as
 * links to web pages. An unfinished questionnaire for the customer always locks the tasks after it.
 */
export function isBlockingTask({ state, taskId, menuRow }: MenuEntry): boolean {
  if (state === 'Finished') return false;
  const { cprogram: menu, ckeyaction: target } = menuRow;
  const parsedTarget = parseMenuTarget(target);
  const opensPage = parsedTarget.kind === 'page' && parsedTarget.address !== '';
  const isQuestionnaireForCustomer = menu === 'Client';
  return isQuestionnaireForCustomer || (!!taskId && opensPage);
}

/**
 * For a started task that opens another menu. The menu with the questionnaires for the customer ("Client") is finished
 * once all of them are answered, and any other menu as soon as the user has opened it.
 */
function isMenuFinished({ ckeyaction: address }: ReferenceRow): boolean {
  const { name: page, params } = parseAddress(address);
  if (page !== 'menu') return false;
  if (params.menu !== 'Client') return true;
  const isUnfinishedTask = (entry: MenuEntry) => entry.kind === 'task' && isBlockingTask(entry);
  return !getMenuEntries('Client', 'Client').some(isUnfinishedTask);
}

function lockTasks(tasks: MenuEntry[]): void {
  if (!isSettingOn('WorkflowOrderEnforced')) return;
  let canStart = true;
  for (const task of tasks) {
    if (!canStart && !task.state) task.state = 'Locked';
    // A finished task unlocks the next one. A task that can't be finished, such as a web link, doesn't change anything.
    canStart = task.state === 'Finished' || (canStart && !isBlockingTask(task));
  }
}

/**
 * With the mode "Daily" or "Client", the entries are numbered tasks with a state, and "Next >" opens them one after the
 * other. An `effect` that calls this function runs again when the reference data, the job or the tasks change.
 */
export function getMenuEntries(menu: string, mode: string): MenuEntry[] {
  const menuRows = getMenuCodes(menu);
  const questionnaireStatuses = menu === 'Client' ? getQuestionnaireStatuses(menuRows) : undefined;
  const areTasks = menu === 'Daily' || mode === 'Daily' || mode === 'Client';
  let taskNumber = 0;

  const createEntry = (menuRow: ReferenceRow): MenuEntry => {
    const { ccode: entryCode, cdesc: name } = menuRow;
    const title = translate(name || entryCode);
    if (!areTasks) return { kind: 'tile', menuRow: menuRow, title, state: '' };
    const task = taskOf(menuRow);
    const storedStatus = (questionnaireStatuses?.get(entryCode) ?? task?.rcstatus ?? '') as TaskStatus;
    const isFinishedMenu = storedStatus === STARTED && !questionnaireStatuses && isMenuFinished(menuRow);
    const state = isFinishedMenu ? 'Finished' : (stateTexts[storedStatus] ?? '');
    taskNumber++;
    return { kind: 'task', menuRow: menuRow, title: `${taskNumber}. ${title}`, state, taskId: task?.tableID };
  };

  const entries = menuRows.flatMap((menuRow): MenuEntry[] => {
    const { cdefault: entryKind, cdesc: name } = menuRow;
    const isHeading = entryKind === 'Heading' && mode !== 'Daily';
    if (isHeading) return [{ kind: 'heading', menuRow: menuRow, title: translate(name), state: '' }];
    if (name === 'Spacer') return [{ kind: 'divider', menuRow: menuRow, title: '', state: '' }];
    const isHidden = isMenuEntryHidden({ menu: menuRow, menuMode: mode }, menu);
    return isHidden ? [] : [createEntry(menuRow)];
  });
  lockTasks(entries.filter(({ kind }) => kind === 'task'));
  return entries;
}
