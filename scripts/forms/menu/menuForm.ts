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
 * The mode decides whether the menu lists tasks ("Daily", "Client") or tiles. The menu of the day continues in the mode
 * in which the user has left it, which `resume` restores.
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

/** The office may have added entries to the menu since the last tasks were created. */
async function addMissingTasks(): Promise<void> {
  const { type, mode } = currentMenu;
  const { rnumber: jobNumber } = current.removal;
  const { ddid: entryId } = current.diary;
  const hasJobTasks = type === 'Jobs' && mode === 'Daily' && jobNumber;
  if (type === 'Daily') await remcost.tasks();
  else if (hasJobTasks) await remcost.tasks(jobNumber, entryId);
}

async function load(): Promise<void> {
  if (currentMenu.type === 'Jobs') await resumeDiaryEntry();
  await addMissingTasks();
  await loadDayTasks();
  await navigate.buildWorkflow();
}

/** A tap on the state of a task sets the next one: "S" (started), "Y" (finished), and then open again. */
const nextStatuses: Partial<Record<TaskState, string>> = { '': 'S', Started: 'Y', Finished: '' };

export const menuForm = {
  ...menuActions,

  reset: (): void => void Object.assign(currentMenu, { type: '', mode: '' }),

  /** If a menu entry calls this by its name, shows the entry's submenu. */
  async show(event?: PageEvent): Promise<void> {
    const params: PageEvent['params'] = event?.params ?? { menu: bb.get('submenu'), menumode: '' };
    const { menu = '', menumode = menu, setworkflow } = params;
    selectMenu(menu, menumode);
    const isWorkflowMenu = menu === 'Daily' || ['Daily', 'Client'].includes(currentMenu.mode);
    if (isWorkflowMenu || setworkflow === 'reload') navigate.showWorkflow(true); // `startPage` sets "reload"
    void contextMenu.setMenuTags(menu === 'Jobs');
    await load();
  },

  get: loadDayTasks,

  title: (): string => (currentMenu.type === 'Daily' ? 'Today' : currentMenu.type),

  entries: (): MenuEntry[] => getMenuEntries(currentMenu.type, currentMenu.mode),

  menuTest: (test: MenuEntryContext): boolean => isMenuEntryHidden(test),

  open(entry: MenuEntry, event: Event): void {
    if (entry.state !== 'Locked') void openMenuEntry(entry, { event });
  },

  async changeStatus({ menuRow, state, taskId }: MenuEntry): Promise<void> {
    const nextStatus = nextStatuses[state];
    const isQuestionnaire = menuRow.ckeyaction.startsWith('review');
    if (isQuestionnaire) message.popup('Its answers finish this task.');
    else if (taskId && nextStatus !== undefined) {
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
