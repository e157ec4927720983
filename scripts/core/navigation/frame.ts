import { commitTyping } from '#core/view/controls/typing';
import { startDialogs } from '#core/view/dialogs/dialogs';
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

const tab = (position: number, text: string, icon: string, address: string): ShellTab => ({
  text,
  icon,
  onClick: () => toPageWith(address, () => (shell.tab = position)),
});

/** The tabs of an office that has set up none. */
const defaultTabs = (): ShellTab[] => [
  tab(0, 'Home', 'home', 'menu.html?menu=Home'),
  tab(1, 'Daily', 'checklist', 'menu.html?menu=Daily'),
  tab(2, 'Diary', 'diary', 'diarySearch.html'),
  tab(3, 'Jobs', 'organize', 'menu.html?menu=Jobs'),
  tab(4, 'Messages', 'chat', 'messages.html'),
  tab(5, 'Tools', 'tools', 'menu.html?menu=Tools'),
];

/** Puts the frame around the pages, and hears the back button. Needed before the first page opens. */
export function startFrame(
  views: FileLoaders,
  actions: Pick<ShellActions, 'previous' | 'next' | 'toggleBarcode'>,
): void {
  const content = startShell({
    toPage,
    toSidePage: (address) => toPageWith(address, () => showWorkflow(false)),
    ...actions,
  });
  startDialogs(goBack);
  pages.start(
    views,
    pageViewFactory(content, () => toPage('jobs.html')),
  );
  shell.tabs = defaultTabs();
  events.on('pageOpens', indexForm.show);
  lifecycle.onBack(goBack);
  lifecycle.onPause(commitTyping);
  addEventListener('pagehide', commitTyping);
  addEventListener('resize', screenResized);
}
