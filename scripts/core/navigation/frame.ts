import { commitTyping } from '#core/view/controls/typing';
import { createDialogLayer } from '#core/view/dialogs/dialogs';
import { type FileLoaders, pages } from '#core/view/pages/pages';
import { pageViewFactory } from '#core/view/pages/pageView';
import { screenResized } from '#core/view/shell/resize';
import { startShell } from '#core/view/shell/shell';
import type { ShellActions } from '#core/view/shell/shellHeader';
import { type ShellTab, shell } from '#core/view/shell/shellState';
import { lifecycle } from '#device/lifecycle';
import { events } from '#session/events';
import { goBack } from './history/back';
import { toPage, toPageWith } from './history/openPage';
import { indexForm } from './indexForm';
import { showWorkflow } from './workflow/workflowBar';

const createTab = (position: number, text: string, icon: string, address: string): ShellTab => ({
  text,
  icon,
  onClick: () => toPageWith(address, () => (shell.selectedTabIndex = position)),
});

/** For an office that hasn't set up its own tabs. */
const defaultTabs = (): ShellTab[] => [
  createTab(0, 'Home', 'home', 'menu.html?menu=Home'),
  createTab(1, 'Daily', 'checklist', 'menu.html?menu=Daily'),
  createTab(2, 'Diary', 'diary', 'diarySearch.html'),
  createTab(3, 'Jobs', 'organize', 'menu.html?menu=Jobs'),
  createTab(4, 'Messages', 'chat', 'messages.html'),
  createTab(5, 'Tools', 'tools', 'menu.html?menu=Tools'),
];

/** Call this once, before the first page opens. */
export function startAppShell(
  views: FileLoaders,
  actions: Pick<ShellActions, 'previous' | 'next' | 'toggleBarcode'>,
): void {
  const pagesElement = startShell({
    toPage,
    toSidePage: (address) => toPageWith(address, () => showWorkflow(false)),
    ...actions,
  });
  createDialogLayer(goBack);
  const openJobSearch = () => toPage('jobs.html');
  pages.start(views, pageViewFactory(pagesElement, openJobSearch));
  shell.tabs = defaultTabs();
  events.on('pageOpens', indexForm.show);
  lifecycle.onBack(goBack);
  // If the operating system closes the app, the text that the user is typing must not be lost.
  lifecycle.onPause(commitTyping);
  addEventListener('pagehide', commitTyping);
  addEventListener('resize', screenResized);
}
