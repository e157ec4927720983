import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { pages } from '#core/view/pages/pages';
import { shell } from '#core/view/shell/shellState';
import { events } from '#session/events';
import { lockNavigation, updateDeviceHolder } from './clientLock';
import { pageHistory, restorePoint } from './pageHistory';

/** Runs when the page really opens: after the old page's goodbye, before the new page's `show`. */
export type EnterHandler = () => void;

/** Opens a page whatever locks there are, and answers whether it did. */
export async function openPage(address: string, entering?: EnterHandler, isReturn = false): Promise<boolean> {
  try {
    return await pages.open(
      address,
      () => {
        shell.drawerOpen = false;
        modals.closeAll();
        message.hideTitleToast();
        pageHistory.saveContext();
        entering?.();
        pageHistory.add(address);
        updateDeviceHolder(address);
      },
      isReturn,
    );
  } catch (error) {
    events.emit('failure', { label: address, error });
    void message.alert('This page could not be opened. Please try again.', { title: 'Page not opened' });
    return false;
  }
}

/**
 * Opens a page by its address, such as "jobs.html?action=clear"; the "views/" in front may be missing.
 * What belongs to the visit (its title, the started task) is written in `entering`: it never runs when the
 * user is held back. The answer, whether the page opened, comes after the page's own `show` has begun.
 */
export async function toPageWith(page: string, entering?: EnterHandler): Promise<boolean> {
  if (!page) return false;
  const address = page.startsWith('views/') ? page : `views/${page}`;
  restorePoint.length = pageHistory.all().length;
  restorePoint.address = restorePoint.isRecording ? address : pageHistory.current();
  const open = () => openPage(address, entering);
  return !lockNavigation(open, address) && open();
}

export const toPage = (page: string): Promise<boolean> => toPageWith(page);
