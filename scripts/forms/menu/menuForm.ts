import { resumeDiaryEntry } from '#core/navigation/chooseDiaryEntry';
import { contextMenu } from '#core/navigation/menus/contextMenu';
import { currentMenu, type EntryContext, isEntryHidden } from '#core/navigation/menus/hiddenEntries';
import { type MenuEntry, menuEntries, type TaskState } from '#core/navigation/menus/menuEntries';
import type { MenuOperation } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { loadDayTasks } from '#core/navigation/workflow/dayTasks';
import { openMenuEntry } from '#core/navigation/workflow/openMenuEntry';
import { workday } from '#core/navigation/workflow/workday';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { remcost } from '#records/items/remcost';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { menuActions } from './menuActions';

/** Makes a menu the one on screen. The day's menu goes on in the mode in which it was left. */
function enter(type: string, mode: string): void {
  if (type === 'Daily') workday.resume();
  else {
    workday.forgetMenuEntry();
    bb.set('MenuMode', mode);
  }
  Object.assign(currentMenu, { type, mode: bb.get('MenuMode') });
  if (!['Daily', 'Client'].includes(currentMenu.mode))
    for (const key of ['MenuCode', 'MenuDate', 'MenuDesc'] as const) bb.del(key);
  if (bb.get('WorkflowType') !== type) bb.del('parentmenucode');
  bb.set('WorkflowType', type);
}

/** The office may have added tasks since the day, or the job, began. */
async function addTasks(): Promise<void> {
  const { type, mode } = currentMenu;
  const { rnumber } = current.removal;
  if (type === 'Daily') await remcost.tasks();
  else if (type === 'Jobs' && mode === 'Daily' && rnumber) await remcost.tasks(rnumber, current.diary.ddid);
}

async function load(): Promise<void> {
  if (currentMenu.type === 'Jobs') await resumeDiaryEntry();
  await addTasks();
  await loadDayTasks();
  await navigate.buildWorkflow();
}

const nextStatus: Partial<Record<TaskState, string>> = { '': 'S', Started: 'Y', Finished: '' };

/** The menu screen: one menu of the office's codes, the day's tasks among them. */
export const menuForm = {
  ...menuActions,

  reset: (): void => void Object.assign(currentMenu, { type: '', mode: '' }),

  /** Shows the menu that the page address names; without an event, the one that an entry has named last. */
  async show(event?: PageEvent): Promise<void> {
    const params: PageEvent['params'] = event?.params ?? { menu: bb.get('submenu'), menumode: '' };
    const { menu = '', menumode = menu, setworkflow } = params;
    enter(menu, menumode);
    const isWork = menu === 'Daily' || ['Daily', 'Client'].includes(currentMenu.mode);
    if (isWork || setworkflow === 'reload') navigate.showWorkflow(true);
    void contextMenu.setMenuTags(menu === 'Jobs');
    await load();
  },

  /** Reads again how far the tasks are. */
  get: loadDayTasks,

  title: (): string => (currentMenu.type === 'Daily' ? 'Today' : currentMenu.type),

  /** What the page draws. */
  entries: (): MenuEntry[] => menuEntries(currentMenu.type, currentMenu.mode),

  menuTest: (test: EntryContext): boolean => isEntryHidden(test),

  open(entry: MenuEntry, event: Event): void {
    if (entry.state !== 'Locked') void openMenuEntry(entry, { event });
  },

  /** A tap on a task's state sets it by hand: started, finished, and back to the beginning. */
  async changeStatus({ code, state, taskId }: MenuEntry): Promise<void> {
    const rcstatus = nextStatus[state];
    if (code.ckeyaction.startsWith('review')) message.popup('Its answers finish this task.');
    else if (taskId && rcstatus !== undefined) {
      await remcost.save({ tableID: taskId, rcstatus }, { bypass: true }).catch(remcost.err);
      await loadDayTasks();
    }
  },
};

/** All that a menu entry, a tab or the drawer can call by name. */
export const menuOperations: Readonly<Record<string, MenuOperation>> = {
  ...menuActions,
  get: menuForm.get,
  show: () => menuForm.show(),
};
