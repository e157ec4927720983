import { lifecycle } from '../../device/lifecycle';
import { events } from '../session/events';
import { screenResized } from '../session/resize';
import type { FileTable } from '../view/fileTable';
import { startLayers } from '../view/layers';
import { pages } from '../view/pages';
import { pageStage } from '../view/pagesStage';
import { startShell } from '../view/shell';
import type { ShellActions } from '../view/shellHeader';
import { type ShellTab, shell } from '../view/shellState';
import { goBack } from './back';
import { indexForm } from './indexForm';
import { toPage, toPageWith } from './openPage';
import { restoreHistory } from './restore';
import { showWorkflow } from './workflowBar';

const tab = (position: number, text: string, icon: string, address: string): ShellTab => ({
  text,
  icon,
  click: () => toPageWith(address, () => (shell.tab = position)),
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
export function startFrame(views: FileTable, actions: Pick<ShellActions, 'previous' | 'next' | 'toggleBarcode'>): void {
  const content = startShell({
    toPage,
    toSidePage: (address) => toPageWith(address, () => showWorkflow(false)),
    restore: () => restoreHistory(),
    ...actions,
  });
  startLayers(goBack);
  pages.start(views, pageStage(content));
  shell.tabs = defaultTabs();
  events.on('pageOpens', indexForm.show);
  lifecycle.onBack(goBack);
  addEventListener('resize', screenResized);
}
