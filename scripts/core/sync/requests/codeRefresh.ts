import { message } from '#core/view/dialogs/message';
import { shareRunningCall } from '#values/queue';
import { type Login, wrapper } from '../wire/request';
import { sendBeforeSignOut } from './sendBeforeSignOut';
import { sendRequest } from './sendRequest';
import { addReason } from './syncDialogs';

const QUESTION = `Do you want to Refresh the Codes and Configuration on this Device?

Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection.`;

async function confirmAndDownloadCodes(login?: Login): Promise<boolean> {
  if (!(await message.askYesNo(QUESTION, { title: 'Refresh Codes?' }))) return false;
  // The download deletes all stored passwords. After it, the user's pending changes could no longer be sent in their
  // name.
  await sendBeforeSignOut();
  // No busy indicator is needed. The user is signed out, and the login page shows that the download is running.
  const result = await sendRequest({ ...wrapper('Codes'), ...login, silent: true });
  const isDone = result.outcome === 'done';
  void (isDone
    ? message.alert('The Codes refresh completed successfully.', { title: 'Refresh Successful' })
    : message.alert(addReason('The Codes refresh failed to complete.', result), { title: 'Refresh Failed' }));
  return isDone;
}

/**
 * Asks the user for confirmation, and then downloads all codes and settings again. The user has to sign in again
 * afterwards. On the login page, nobody is signed in, so the page gives the `login`. If the user taps the button again
 * meanwhile, no second download starts.
 */
export const getCodes = shareRunningCall(confirmAndDownloadCodes);
