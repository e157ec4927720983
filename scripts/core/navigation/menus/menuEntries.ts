import { parseAddress } from '#core/view/pages/address';
import { isAllowed, isForCurrentJobType } from '#records/codes/codeFilters';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { CodeRow } from '#session/rows';
import { clientStatuses, type TaskStatus, taskOf } from '../workflow/dayTasks';
import { isEntryHidden } from './hiddenEntries';
import { compareByCharacter, menuCodes } from './menuList';
import { parseTarget } from './targets';

/** Where a task stands, in the word that the user reads. */
export type TaskState = 'Finished' | 'Started' | 'Locked' | '';

export interface MenuEntry {
  kind: 'heading' | 'divider' | 'tile' | 'task';
  code: CodeRow;
  /** As shown: a task has its number in front. */
  title: string;
  state: TaskState;
  /** The row of its daily task; none for an entry that is no task of today. */
  taskId?: number;
}

const whole = ({ csort }: CodeRow): number => Number.parseInt(csort, 10) || 0;

const byPlace = (a: CodeRow, b: CodeRow): number =>
  whole(a) - whole(b) || compareByCharacter(a.csort, b.csort) || compareByCharacter(a.cdesc, b.cdesc);

function suitsJob(code: CodeRow): boolean {
  const { rtype, rbrch } = current.removal;
  return (!rtype || isForCurrentJobType(code)) && (!rbrch || isAllowed(code.cbranches, rbrch));
}

/** The codes of a menu that are in use and meant for the current job, in their order. */
const codesOf = (type: string): CodeRow[] =>
  menuCodes()
    .filter((code) => code.cprogram === type && suitsJob(code))
    .sort(byPlace);

const words: Record<TaskStatus, TaskState> = { '': '', S: 'Started', Y: 'Finished' };

/** Without a daily task, or a page that is left again, nothing ever finishes an entry: then it holds nobody up. */
export function isBlockingTask({ state, taskId, code }: MenuEntry): boolean {
  if (state === 'Finished') return false;
  const target = parseTarget(code.ckeyaction);
  return code.cprogram === 'Client' || (!!taskId && target.kind === 'page' && target.address !== '');
}

/** A menu's task ends with what is in the menu: the customer's with his answers, any other once it was opened. */
function isThrough({ ckeyaction }: CodeRow): boolean {
  const { name, params } = parseAddress(ckeyaction);
  const isOpen = (entry: MenuEntry) => entry.kind === 'task' && isBlockingTask(entry);
  return name === 'menu' && (params.menu !== 'Client' || !menuEntries('Client', 'Client').some(isOpen));
}

/** A task that was not begun waits for the one before it, where the office keeps to the order. */
function lockTasks(tasks: MenuEntry[]): void {
  if (!isSettingOn('WorkflowOrderEnforced')) return;
  let isOpen = true;
  for (const task of tasks) {
    if (!isOpen && !task.state) task.state = 'Locked';
    isOpen = task.state === 'Finished' || (isOpen && !isBlockingTask(task));
  }
}

/**
 * What a menu shows for the current job, from top to bottom. The menu screen draws these entries, and "Next >" walks
 * them. Read inside an `effect`, they follow codes, settings, job and tasks.
 */
export function menuEntries(type: string, mode: string): MenuEntry[] {
  const codes = codesOf(type);
  const client = type === 'Client' ? clientStatuses(codes) : undefined;
  const areTasks = type === 'Daily' || mode === 'Daily' || mode === 'Client';
  let number = 0;

  const entry = (code: CodeRow): MenuEntry => {
    const title = translate(code.cdesc || code.ccode);
    if (!areTasks) return { kind: 'tile', code, title, state: '' };
    const task = taskOf(code);
    const kept = (client?.get(code.ccode) ?? task?.rcstatus ?? '') as TaskStatus;
    const status = kept === 'S' && !client && isThrough(code) ? 'Y' : kept;
    return { kind: 'task', code, title: `${++number}. ${title}`, state: words[status] ?? '', taskId: task?.tableID };
  };

  const entries = codes.flatMap((code): MenuEntry[] => {
    if (code.cdefault === 'Heading' && mode !== 'Daily')
      return [{ kind: 'heading', code, title: translate(code.cdesc), state: '' }];
    if (code.cdesc === 'Spacer') return [{ kind: 'divider', code, title: '', state: '' }];
    return isEntryHidden({ menu: code, menuMode: mode }, type) ? [] : [entry(code)];
  });
  lockTasks(entries.filter(({ kind }) => kind === 'task'));
  return entries;
}
