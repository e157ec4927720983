import { parseAddress } from '#core/view/pages/address';
import { isAllowed, isForCurrentJobType } from '#records/codes/codeFilters';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { getQuestionnaireStatuses, type TaskStatus, taskOf } from '../workflow/dayTasks';
import { isMenuEntryHidden } from './hiddenEntries';
import { compareByCharacter, menuCodes } from './menuList';
import { parseMenuTarget } from './targets';

/** The state of a task. The user reads this text, translated. */
export type TaskState = 'Finished' | 'Started' | 'Locked' | '';

export interface MenuEntry {
  kind: 'heading' | 'divider' | 'tile' | 'task';
  code: CodeRow;
  /** The text that the menu shows. A task has its number in front: "3. Inventory". */
  title: string;
  state: TaskState;
  /** The row id of today's task, or undefined if the entry has none. */
  taskId?: number;
}

const sortNumberOf = ({ csort }: CodeRow): number => Number.parseInt(csort, 10) || 0;

const compareMenuCodes = (a: CodeRow, b: CodeRow): number =>
  sortNumberOf(a) - sortNumberOf(b) || compareByCharacter(a.csort, b.csort) || compareByCharacter(a.cdesc, b.cdesc);

function isForCurrentJob(code: CodeRow): boolean {
  const { rtype: jobType, rbrch: branch } = current.removal;
  return (!jobType || isForCurrentJobType(code)) && (!branch || isAllowed(code.cbranches, branch));
}

/** Returns the codes of a menu that the office has defined for jobs like the current one, in their order. */
const getMenuCodes = (menu: string): CodeRow[] =>
  menuCodes()
    .filter((code) => code.cprogram === menu && isForCurrentJob(code))
    .sort(compareMenuCodes);

const stateTexts: Record<TaskStatus, TaskState> = { '': '', S: 'Started', Y: 'Finished' };

/**
 * Whether an unfinished entry locks the tasks after it, if the office enforces their order. Entries that can't be
 * finished lock nothing: those without a task of today, and those that open no page, such as a link to a web page.
 */
export function isBlockingTask({ state, taskId, code }: MenuEntry): boolean {
  if (state === 'Finished') return false;
  const target = parseMenuTarget(code.ckeyaction);
  return code.cprogram === 'Client' || (!!taskId && target.kind === 'page' && target.address !== '');
}

/**
 * Whether a started task that opens another menu is finished. The customer's menu is finished when all its
 * questionnaires are. Any other menu is finished as soon as it was opened.
 */
function isMenuFinished({ ckeyaction }: CodeRow): boolean {
  const { name, params } = parseAddress(ckeyaction);
  const isOpenTask = (entry: MenuEntry) => entry.kind === 'task' && isBlockingTask(entry);
  return name === 'menu' && (params.menu !== 'Client' || !getMenuEntries('Client', 'Client').some(isOpenTask));
}

/**
 * Locks each task that can't be started yet, because an earlier one is unfinished. Only if the office enforces the
 * order.
 */
function lockTasks(tasks: MenuEntry[]): void {
  if (!isSettingOn('WorkflowOrderEnforced')) return;
  let canStart = true;
  for (const task of tasks) {
    if (!canStart && !task.state) task.state = 'Locked';
    canStart = task.state === 'Finished' || (canStart && !isBlockingTask(task));
  }
}

/**
 * Returns what a menu shows for the current job, from top to bottom. `menu` is its name, such as "Jobs". With the mode
 * "Daily" or "Client", its entries are numbered tasks with a state, and "Next >" opens them one after the other. An
 * `effect` that calls this function runs again when the codes, the job or the tasks change.
 */
export function getMenuEntries(menu: string, mode: string): MenuEntry[] {
  const codes = getMenuCodes(menu);
  const clientTasks = menu === 'Client' ? getQuestionnaireStatuses(codes) : undefined;
  const areTasks = menu === 'Daily' || mode === 'Daily' || mode === 'Client';
  let number = 0;

  const createEntry = (code: CodeRow): MenuEntry => {
    const title = translate(code.cdesc || code.ccode);
    if (!areTasks) return { kind: 'tile', code, title, state: '' };
    const task = taskOf(code);
    const storedStatus = (clientTasks?.get(code.ccode) ?? task?.rcstatus ?? '') as TaskStatus;
    const status = storedStatus === 'S' && !clientTasks && isMenuFinished(code) ? 'Y' : storedStatus;
    const state = stateTexts[status] ?? '';
    return { kind: 'task', code, title: `${++number}. ${title}`, state, taskId: task?.tableID };
  };

  const entries = codes.flatMap((code): MenuEntry[] => {
    if (code.cdefault === 'Heading' && mode !== 'Daily')
      return [{ kind: 'heading', code, title: translate(code.cdesc), state: '' }];
    if (code.cdesc === 'Spacer') return [{ kind: 'divider', code, title: '', state: '' }];
    return isMenuEntryHidden({ menu: code, menuMode: mode }, menu) ? [] : [createEntry(code)];
  });
  lockTasks(entries.filter(({ kind }) => kind === 'task'));
  return entries;
}
