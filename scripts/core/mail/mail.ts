import { navigate } from '#core/navigation/navigate';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { contact } from '#device/apps/contact';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { recordDeliveredMessages, sendEmail, sendMessage, sendPendingMessage, sendText } from './channels';
import { deleteMessage, moveToSavedFolder } from './filing';
import {
  attachmentFields,
  contentKeyOf,
  failedResult,
  hasLeftApp,
  type MailResult,
  type MessageWrapper,
  wrapper,
} from './wrapper';

export type { MailResult, MessageWrapper } from './wrapper';

const runningSends = new Map<string, Promise<MailResult>>();

/** Never rejects. An exception becomes a failed result. */
async function catchError(sending: Promise<MailResult>): Promise<MailResult> {
  try {
    return await sending;
  } catch (error) {
    database.err('Message')(error);
    return failedResult((error instanceof Error && error.message) || translate('An unknown error occured.'));
  }
}

/** If the user taps twice, the message is only sent once, and both calls get its result. */
function sendOnce(channel: typeof sendEmail, request: MessageWrapper): Promise<MailResult> {
  const content = contentKeyOf(request);
  const result =
    runningSends.get(content) ?? catchError(channel({ ...request })).finally(() => runningSends.delete(content));
  runningSends.set(content, result);
  return result;
}

async function send(request: MessageWrapper): Promise<MailResult> {
  const { type, to, mobile } = request;
  if (type === 'Email' && to) return sendOnce(sendEmail, request);
  if (type === 'Message' && to) return sendOnce(sendMessage, request);
  if ((type === 'SMS' || type === 'Phone') && mobile) return sendOnce(sendText, request);
  return { status: 'noRecipient' };
}

async function open(request: MessageWrapper): Promise<MailResult> {
  if (request.type !== 'Phone') await navigate.toPageWith('message.html', () => bb.set('messageWrapper', request));
  else if (request.mobile) contact.call(request.mobile);
  else void message.alert('Mobile Number is blank', { title: 'Blank Number' });
  return { status: 'opened' };
}

/** Returns undefined for a message between users, which gets the staff code of the user as its sender. */
export function senderOf({ type, from }: MessageWrapper): string | undefined {
  if (type === 'Message') return undefined;
  const isSentByServer = message.SMTPType().toLowerCase() === 'brantlow';
  const officeAddress = isSentByServer && getSetting('EmailOverride').value;
  return officeAddress || from || current.user.cemail;
}

/** The page for messages does the same for a message that is opened before it is sent. */
const withSender = (request: MessageWrapper) => ({ ...request, from: senderOf(request), folder: 'sent' });

async function showError({ status, error }: MailResult): Promise<void> {
  const reason = status === 'noRecipient' ? 'There is nobody to send this message to.' : error;
  if (reason) await message.alert(reason, { title: 'MESSAGE FAILED' });
}

/** The functions that send never reject. They return a result with an error instead. */
export const mail = {
  wrapper,
  /** Opens the message first, unless its action is "Send" or `modal` is false. */
  init(request: MessageWrapper): Promise<MailResult> {
    if (request.action === 'Send') return send(request);
    return request.modal === false ? send(withSender(request)) : open(request);
  },
  sendSMS: (request: MessageWrapper): Promise<MailResult> => sendOnce(sendText, request),
  sendPendingMessage: (tableID: number, silent = false): Promise<MailResult> =>
    catchError(sendPendingMessage(tableID, { silent })),
  recordDeliveredMessages,
  hasLeftApp,
  showError,
  attachmentFields,
  del: deleteMessage,
  // The app doesn't use this function yet. Keep it and its name.
  save: moveToSavedFolder,
};
