import { message } from '#core/view/dialogs/message';
import { shareRunningCall } from '#values/queue';
import { type Login, wrapper } from '../wire/request';
import { sendBeforeSignOut } from './sendBeforeSignOut';
import { sendRequest } from './sendRequest';
import { addReason } from './syncDialogs';

const QUESTION = `Do you want to Refresh the Codes and Configuration on this Device?

Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection.`;

/** On the login page, nobody is signed in, so the page passes the `login`. */
async function confirmAndDownloadReferenceData(login?: Login): Promise<boolean> {
  const isConfirmed = await message.askYesNo(QUESTION, { title: 'Refresh Codes?' });
  if (!isConfirmed) return false;
  // The download deletes all stored passwords. Afterwards, the user's pending changes could no longer be sent in their
  // name.
  await sendBeforeSignOut();
  // `sendRequest` signs the user out first. The login page then shows that the download is running, so no busy
  // indicator is needed.
  const result = await sendRequest({ ...wrapper('Codes'), ...login, silent: true });
  const isDone = result.outcome === 'done';
  void (isDone
    ? message.alert('The Codes refresh completed successfully.', { title: 'Refresh Successful' })
    : message.alert(addReason('The Codes refresh failed to complete.', result), { title: 'Refresh Failed' }));
  return isDone;
}

/** Lets the user download all settings and other reference data again. They have to sign in again afterwards. */
export const getCodes = shareRunningCall(confirmAndDownloadReferenceData);
