import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { pages } from '#core/view/pages/pages';
import { shell } from '#core/view/shell/shellState';
import { events } from '#session/events';
import { lockNavigation, updateDeviceHolder } from './clientLock';
import { pageHistory, restorePoint } from './pageHistory';

/** Is called when a page really opens: after the old page has been closed, and before the new one is shown. */
export type EnterHandler = () => void;

/**
 * Opens a page and adds it to the history. Doesn't check whether a customer holds the device, who would need a password
 * to leave their page: the callers do this. Returns false if the page doesn't open. `isReturn` means that the user
 * has pressed the back button. The page then scrolls to where it was when they left it.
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
 * Opens a page by its address, such as "jobs.html?action=clear". If a customer holds the device, asks for a password
 * first. `onEnter` is only called if the page really opens, so set the values there that the new page reads. Returns
 * whether the page has opened. Doesn't wait until the page has loaded its data.
 */
export async function toPageWith(page: string, onEnter?: EnterHandler): Promise<boolean> {
  if (!page) return false;
  const address = page.startsWith('views/') ? page : `views/${page}`;
  // While the user follows the tasks of the day, they can later return to the new page. Otherwise, to the old one.
  restorePoint.historyLength = pageHistory.addresses().length;
  restorePoint.address = restorePoint.isAtDayWork ? address : pageHistory.currentAddress();
  const open = () => openPage(address, onEnter);
  // If a password is needed first, `lockNavigation` asks for it, later calls `open` itself, and returns true.
  const isPasswordNeeded = lockNavigation(open, address);
  return !isPasswordNeeded && open();
}

export const toPage = (page: string): Promise<boolean> => toPageWith(page);
