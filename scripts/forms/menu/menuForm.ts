import { resumeDiaryEntry } from '#core/navigation/chooseDiaryEntry';
import { contextMenu } from '#core/navigation/menus/contextMenu';
import { currentMenu, isMenuEntryHidden, type MenuEntryContext } from '#core/navigation/menus/hiddenEntries';
import { getMenuEntries, type MenuEntry, type TaskState } from '#core/navigation/menus/menuEntries';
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

/**
 * Selects the menu that the page shows, such as "Daily" or "Jobs". The mode decides whether the menu lists tasks
 * ("Daily", "Client") or tiles. The menu of the day continues in the mode in which the user has left it, which `resume`
 * restores. The shared values (`bb`) tell other pages which menu and which task are open.
 */
function selectMenu(type: string, mode: string): void {
  if (type === 'Daily') workday.resume();
  else {
    workday.forgetMenuEntry();
    bb.set('MenuMode', mode);
  }
  Object.assign(currentMenu, { type, mode: bb.get('MenuMode') });
  const hasTasks = ['Daily', 'Client'].includes(currentMenu.mode);
  const openTaskKeys = ['MenuCode', 'MenuDate', 'MenuDesc'] as const;
  if (!hasTasks) for (const key of openTaskKeys) bb.del(key);
  const isOtherMenu = bb.get('WorkflowType') !== type;
  const lastOpenedEntry = 'parentmenucode';
  if (isOtherMenu) bb.del(lastOpenedEntry);
  bb.set('WorkflowType', type);
}

/** Creates tasks for the day or for the current job, if the office has added entries to the menu in the meantime. */
async function addMissingTasks(): Promise<void> {
  const { type, mode } = currentMenu;
  const { rnumber: jobNumber } = current.removal;
  const { ddid: entryId } = current.diary;
  const hasJobTasks = type === 'Jobs' && mode === 'Daily' && jobNumber;
  if (type === 'Daily') await remcost.tasks();
  else if (hasJobTasks) await remcost.tasks(jobNumber, entryId);
}

/** Loads the tasks that the menu shows, with their states. */
async function load(): Promise<void> {
  if (currentMenu.type === 'Jobs') await resumeDiaryEntry();
  await addMissingTasks();
  await loadDayTasks();
  await navigate.buildWorkflow();
}

/** The status that a task gets after a tap on its state: "S" for started, "Y" for finished, or none. */
const nextStatuses: Partial<Record<TaskState, string>> = { '': 'S', Started: 'Y', Finished: '' };

/** The menu page. It shows one of the menus that the office has defined, such as the tasks of the day. */
export const menuForm = {
  ...menuActions,

  reset: (): void => void Object.assign(currentMenu, { type: '', mode: '' }),

  /** Shows the menu in the address of the page. If a menu entry calls this by its name, shows the entry's submenu. */
  async show(event?: PageEvent): Promise<void> {
    const params: PageEvent['params'] = event?.params ?? { menu: bb.get('submenu'), menumode: '' };
    const { menu = '', menumode = menu, setworkflow } = params;
    selectMenu(menu, menumode);
    const isWorkflowMenu = menu === 'Daily' || ['Daily', 'Client'].includes(currentMenu.mode);
    if (isWorkflowMenu || setworkflow === 'reload') navigate.showWorkflow(true);
    void contextMenu.setMenuTags(menu === 'Jobs');
    await load();
  },

  /** Reads the state of the tasks again. */
  get: loadDayTasks,

  title: (): string => (currentMenu.type === 'Daily' ? 'Today' : currentMenu.type),

  /** The entries that the page shows. */
  entries: (): MenuEntry[] => getMenuEntries(currentMenu.type, currentMenu.mode),

  /** Whether the menu hides an entry, for example because it isn't meant for this type of job. */
  menuTest: (test: MenuEntryContext): boolean => isMenuEntryHidden(test),

  open(entry: MenuEntry, event: Event): void {
    if (entry.state !== 'Locked') void openMenuEntry(entry, { event });
  },

  /** Changes the state of a task after a tap on it: to started, then finished, then back to not started. */
  async changeStatus({ menuRow, state, taskId }: MenuEntry): Promise<void> {
    const nextStatus = nextStatuses[state];
    const isQuestionnaire = menuRow.ckeyaction.startsWith('review');
    if (isQuestionnaire) message.popup('Its answers finish this task.');
    else if (taskId && nextStatus !== undefined) {
      // With `bypass`, the status isn't sent to the server.
      await remcost.save({ tableID: taskId, rcstatus: nextStatus }, { bypass: true }).catch(remcost.err);
      await loadDayTasks();
    }
  },
};

/** All operations that a menu entry, a tab or the drawer can run by their names. */
export const menuOperations: Readonly<Record<string, MenuOperation>> = {
  ...menuActions,
  get: menuForm.get,
  show: () => menuForm.show(),
};
