import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { pages } from '#core/view/pages/pages';
import { shell } from '#core/view/shell/shellState';
import { events } from '#session/events';
import { lockNavigation, updateDeviceHolder } from './clientLock';
import { pageHistory, restorePoint } from './pageHistory';

/** Called when a page really opens: after the old page has been closed, and before the new one is shown. */
export type EnterHandler = () => void;

/**
 * The callers have to check whether the crew needs a password first (`lockNavigation`). With `isReturn`, the page
 * scrolls to where it was when the user left it.
 */
export async function openPage(address: string, onEnter?: EnterHandler, isReturn = false): Promise<boolean> {
  const switchPages = () => {
    shell.isDrawerOpen = false;
    modals.closeAll();
    message.hideTitleToast();
    pageHistory.saveContext();
    onEnter?.();
    pageHistory.add(address);
    updateDeviceHolder(address);
  };
  try {
    return await pages.open(address, switchPages, isReturn);
  } catch (error) {
    events.emit('failure', { label: address, error });
    void message.alert('This page could not be opened. Please try again.', { title: 'Page not opened' });
    return false;
  }
}

/**
 * `onEnter` is only called if the page really opens, so set the values there that the new page reads. Returns whether
 * the page has opened, which is false as long as the crew has to enter a password. Doesn't wait until the page has
 * loaded its data.
 */
export async function toPageWith(page: string, onEnter?: EnterHandler): Promise<boolean> {
  if (!page) return false;
  const address = page.startsWith('views/') ? page : `views/${page}`;
  // While the user follows the tasks of the day, they can later return to the new page. Otherwise, to the old one.
  restorePoint.historyLength = pageHistory.addresses().length;
  restorePoint.address = restorePoint.isAtDayWork ? address : pageHistory.currentAddress();
  const open = () => openPage(address, onEnter);
  const isPasswordNeeded = lockNavigation(open, address);
  return !isPasswordNeeded && open();
}

export const toPage = (page: string): Promise<boolean> => toPageWith(page);
