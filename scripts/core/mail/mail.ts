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

/** The messages that are being sent, by their content. */
const runningSends = new Map<string, Promise<MailResult>>();

/** Waits until a message is sent. An exception is logged and becomes a failed result, so that this never rejects. */
async function catchError(sending: Promise<MailResult>): Promise<MailResult> {
  try {
    return await sending;
  } catch (error) {
    database.err('Message')(error);
    return failedResult((error instanceof Error && error.message) || translate('An unknown error occured.'));
  }
}

/**
 * Sends a message. If a message with the same content is still being sent, because the user has tapped twice, doesn't
 * send it again, but returns the same result.
 */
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

/** Opens the page where the user reads or writes a message. With the type "Phone", calls the number instead. */
async function open(request: MessageWrapper): Promise<MailResult> {
  if (request.type !== 'Phone') await navigate.toPageWith('message.html', () => bb.set('messageWrapper', request));
  else if (request.mobile) contact.call(request.mobile);
  else void message.alert('Mobile Number is blank', { title: 'Blank Number' });
  return { status: 'opened' };
}

/**
 * Returns the address from which an e-mail or text message is sent. The office can replace the user's address by its
 * own. Returns undefined for a message between users, which gets the staff code of the user as its sender.
 */
export function senderOf({ type, from }: MessageWrapper): string | undefined {
  if (type === 'Message') return undefined;
  const isSentByServer = message.SMTPType().toLowerCase() === 'brantlow';
  const officeAddress = isSentByServer && getSetting('EmailOverride').value;
  return officeAddress || from || current.user.cemail;
}

/** Completes a message that is sent without being opened first, in the same way as the page for messages does. */
const withSender = (request: MessageWrapper) => ({ ...request, from: senderOf(request), folder: 'sent' });

/** Shows the user why a message wasn't sent. */
async function showError({ status, error }: MailResult): Promise<void> {
  const reason = status === 'noRecipient' ? 'There is nobody to send this message to.' : error;
  if (reason) await message.alert(reason, { title: 'MESSAGE FAILED' });
}

/**
 * The functions with which screens send e-mails, text messages and messages between users, and make calls. Those that
 * send never reject. They return a result with an error instead.
 */
export const mail = {
  wrapper,
  /**
   * Opens a message, so that the user can read or complete it. It is sent at once if its action is "Send", or if
   * `modal` is false.
   */
  init(request: MessageWrapper): Promise<MailResult> {
    if (request.action === 'Send') return send(request);
    return request.modal === false ? send(withSender(request)) : open(request);
  },
  sendSMS: (request: MessageWrapper): Promise<MailResult> => sendOnce(sendText, request),
  /** Sends a message from the outbox, which has this row ID. */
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
