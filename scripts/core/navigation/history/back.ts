import { message } from '#core/view/layers/message';
import { modals } from '#core/view/layers/modals';
import { spinner } from '#core/view/layers/spinner';
import { lists } from '#core/view/lists/lists';
import { readAddress } from '#core/view/pages/address';
import { shell } from '#core/view/shell/shellState';
import { bb } from '#session/bb';
import { showWorkflow } from '../workflow/workflowBar';
import { knownWorkflow, rememberEntry } from '../workflow/workflowSteps';
import { lockNavigation } from './clientLock';
import { openPage } from './openPage';
import { setTitle } from './titles';
import { visited } from './visited';

let once: (() => void) | undefined;

/** What the next press of the back button does, once, in place of going back. */
export function setBackFunction(run?: () => void): void {
  once = run;
}

/** A report that runs as soon as it is opened: going back must not run it again. */
function runsReport(address: string): boolean {
  return readAddress(address).name === 'reports' && address.includes('&report=');
}

/** Entries and workflow steps give their pages a title of their own; the others show under their own names again. */
const titleOf = (address: string): string => readAddress(address).params.settitle ?? '';

/** Puts the visit's context back before the page shows: it is a workflow step again, or none. */
function restoreContext(title: string): void {
  const workflow = knownWorkflow();
  const code = title && workflow?.code[workflow.title.indexOf(title)];
  bb.set('parentmenu', title);
  bb.del('parentmenucode');
  if (code) rememberEntry({ code, title });
  showWorkflow(!!code);
}

async function openAgain(position: number): Promise<void> {
  const address = visited.all()[position] as string;
  const title = titleOf(address);
  const opened = await openPage(address, () => {
    visited.cut(position);
    restoreContext(title);
  });
  if (opened && title) setTitle(title, true);
}

function goBackInHistory(steps: number): void {
  const addresses = visited.all();
  let position = addresses.length - steps;
  while (position >= 0 && runsReport(addresses[position] ?? '')) position--;
  const address = addresses[position];
  if (!address) return;
  const open = () => void openAgain(position);
  if (!lockNavigation(open, address)) open();
}

/** What stands above the page takes the press, the topmost first. Answers whether anything did. */
function closeTopmost(): boolean {
  if (message.isOpen()) message.back();
  else if (lists.isActionSheetOpen()) lists.actionCall('Cancel');
  else if (modals.isOpen()) modals.back();
  else if (shell.drawerOpen) shell.drawerOpen = false;
  else return spinner.isSpinning();
  return true;
}

/** The back button; with `true`, the page on screen opens again. */
export function goBack(again?: unknown): void {
  if (closeTopmost()) return;
  if (once) {
    const run = once;
    once = undefined;
    run();
    return;
  }
  goBackInHistory(again === true ? 1 : 2);
}
