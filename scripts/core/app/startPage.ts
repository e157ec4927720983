/*
 * Works out the page that a user sees first, from the setting "StartingPage", the footer tabs and
 * the stored workflow. `findFirstPage` prepares the workflow and then asks `navToStart`, which can
 * also open the page itself.
 */
import { getNavigationEntries } from '#core/navigation/menus/contextEntries';
import { isPageTarget } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { workflow } from '#core/navigation/workflow/workflow';
import { getStoredWorkflow } from '#core/navigation/workflow/workflowSteps';
import { database } from '#database/database';
import { getSetting, isSettingOn } from '#session/codes';
import { current } from '#session/current';

/** "setworkflow=reload" shows the workflow bar, which the menu "Daily" does in any case. */
function getTodayAddress(): string {
  const hasSteps = !!getStoredWorkflow()?.url[0];
  const canContinue = isSettingOn('WorkflowEnabled') && hasSteps;
  return `menu?menu=Daily&type=List${canContinue ? '&setworkflow=reload' : ''}`;
}

/** The office can select one of the tabs at the bottom of the screen, such as "Jobs". */
function getStartAddress(): string {
  const tabText = getSetting('StartingPage').value;
  // If several tabs have the same text, the last one counts.
  const tab = getNavigationEntries('GlobalFooter').findLast(({ text }) => text === tabText);
  if (tab && tabText === 'Today') return getTodayAddress();
  // A tab "Tools" leads to the home page even if its target exists, and so does a tab "Jobs" whose
  // target is no page, such as "logout()".
  const canStartWithTab = tab && ['Jobs', 'Warehouse', 'Diary'].includes(tabText) && isPageTarget(tab.navigate);
  return canStartWithTab ? tab.navigate : 'home';
}

export function navToStart(shouldOpen = true): string {
  const address = getStartAddress();
  // Doesn't wait for the page. A caller that has to wait passes false and navigates to the
  // returned address.
  if (shouldOpen) void navigate.toPage(address);
  return address;
}

export async function findFirstPage(): Promise<string> {
  if (!current.sync.username) return 'login';
  // Comes before `navToStart`, which looks at the stored workflow for "Today". A failure is
  // reported, and the user still gets a first page.
  await workflow.buildWorkflow().catch(database.err('Workflow'));
  return navToStart(false);
}
