import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { pages } from '#core/view/pages/pages';
import { shell } from '#core/view/shell/shellState';
import { events } from '#session/events';
import { lockNavigation, updateDeviceHolder } from './clientLock';
import { pageHistory, restorePoint } from './pageHistory';

/** Is called when the page really opens: after the old page has been left, and before `show` of the new one. */
export type EnterHandler = () => void;

/**
 * Opens a page without asking for the customer lock's password, and adds the page to the history. Returns false if the
 * page doesn't open. `isReturn` means that the back button leads there: the page then scrolls to where the user was.
 */
export async function openPage(address: string, onEnter?: EnterHandler, isReturn = false): Promise<boolean> {
  try {
    return await pages.open(
      address,
      () => {
        shell.isDrawerOpen = false;
        modals.closeAll();
        message.hideTitleToast();
        pageHistory.saveContext();
        onEnter?.();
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
 * Opens a page by its address, such as "jobs.html?action=clear". If a customer holds the device, the password is asked
 * for first. Set values that belong to the new page in `onEnter`, because it is only called if the page opens. Returns
 * whether the page has opened, as soon as its `show` has begun.
 */
export async function toPageWith(page: string, onEnter?: EnterHandler): Promise<boolean> {
  if (!page) return false;
  const address = page.startsWith('views/') ? page : `views/${page}`;
  restorePoint.historyLength = pageHistory.addresses().length;
  restorePoint.address = restorePoint.isRecording ? address : pageHistory.currentAddress();
  const open = () => openPage(address, onEnter);
  return !lockNavigation(open, address) && open();
}

export const toPage = (page: string): Promise<boolean> => toPageWith(page);
