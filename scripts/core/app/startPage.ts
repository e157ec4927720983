import { contextMenu } from '#core/navigation/menus/contextMenu';
import { opensPage } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { workflow } from '#core/navigation/workflow/workflow';
import { knownWorkflow } from '#core/navigation/workflow/workflowSteps';
import { type FooterEntry, getFooter } from '#core/view/shell/chrome';
import { database } from '#database/database';
import { getSetting, isYes } from '#session/codes';
import { current } from '#session/current';

function footer(): FooterEntry[] {
  if (!getFooter().length) contextMenu.loadGlobalFooter();
  return getFooter();
}

function today(): string {
  const hasSteps = !!knownWorkflow()?.url[0];
  const goesOn = isYes('WorkflowEnabled') && hasSteps;
  return `menu?menu=Daily&type=List${goesOn ? '&setworkflow=reload' : ''}`;
}

/** The page on which the user's day begins: home, or the tab that his office has chosen, if that leads anywhere. */
function startPage(): string {
  const chosen = getSetting('StartingPage').value;
  const tab = footer().findLast(({ text }) => text === chosen);
  if (tab && chosen === 'Today') return today();
  return tab && ['Jobs', 'Warehouse', 'Diary'].includes(chosen) && opensPage(tab.navigate) ? tab.navigate : 'home';
}

/** The address of that page; opens it too, unless `load` is false. */
export function navToStart(load = true): string {
  const address = startPage();
  if (load) void navigate.toPage(address);
  return address;
}

/** Where the app opens: at the login, unless a session goes on. */
export async function firstPage(): Promise<string> {
  if (!current.sync.username) return 'login';
  await workflow.buildWorkflow().catch(database.err('Workflow'));
  return navToStart(false);
}
