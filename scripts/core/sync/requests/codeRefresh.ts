import { message } from '#core/view/dialogs/message';
import { shareRunningCall } from '#values/queue';
import { type Login, wrapper } from '../wire/request';
import { sendBeforeSignOut } from './sendBeforeSignOut';
import { sendRequest } from './sendRequest';
import { addReason } from './syncDialogs';

const QUESTION = `Do you want to Refresh the Codes and Configuration on this Device?

Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection.`;

async function refresh(login?: Login): Promise<boolean> {
  if (!(await message.askYesNo(QUESTION, { title: 'Refresh Codes?' }))) return false;
  // Afterwards the device knows nobody's password, in whose name his changes could go.
  await sendBeforeSignOut();
  // The login page, where this leads, shows that it goes on.
  const answer = await sendRequest({ ...wrapper('Codes'), ...login, silent: true });
  const isDone = answer.outcome === 'done';
  void (isDone
    ? message.alert('The Codes refresh completed successfully.', { title: 'Refresh Successful' })
    : message.alert(addReason('The Codes refresh failed to complete.', answer), { title: 'Refresh Failed' }));
  return isDone;
}

/**
 * Downloads all codes, if the user agrees; a second tap asks nothing new. Who is signed in will have to sign in again;
 * on the login page, he says who asks.
 */
export const getCodes = shareRunningCall(refresh);
