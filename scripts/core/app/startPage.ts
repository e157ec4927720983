import { contextEntries } from '#core/navigation/menus/contextEntries';
import { isPageTarget } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { workflow } from '#core/navigation/workflow/workflow';
import { storedWorkflow } from '#core/navigation/workflow/workflowSteps';
import { database } from '#database/database';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';

function today(): string {
  const hasSteps = !!storedWorkflow()?.url[0];
  const goesOn = isSettingOn('WorkflowEnabled') && hasSteps;
  return `menu?menu=Daily&type=List${goesOn ? '&setworkflow=reload' : ''}`;
}

/** The page on which the user's day begins: home, or the tab that his office has chosen, if that leads anywhere. */
function startPage(): string {
  const chosen = getSetting('StartingPage').value;
  const tab = contextEntries('GlobalFooter').findLast(({ text }) => text === chosen);
  if (tab && chosen === 'Today') return today();
  return tab && ['Jobs', 'Warehouse', 'Diary'].includes(chosen) && isPageTarget(tab.navigate) ? tab.navigate : 'home';
}

/** The address of that page; opens it too, unless `load` is false. */
export function navToStart(load = true): string {
  const address = startPage();
  if (load) void navigate.toPage(address);
  return address;
}

/** Where the app opens: at the login, unless a session goes on. */
export async function findFirstPage(): Promise<string> {
  if (!current.sync.username) return 'login';
  await workflow.buildWorkflow().catch(database.err('Workflow'));
  return navToStart(false);
}
