import { navigate } from '#core/navigation/navigate';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { contact } from '#device/apps/contact';
import { bb } from '#session/bb';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { recordDeliveredMessages, sendEmail, sendMessage, sendPendingMessage, sendText } from './channels';
import { deleteMessage, saveMessage } from './filing';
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

const underWay = new Map<string, Promise<MailResult>>();

async function attempt(sending: Promise<MailResult>): Promise<MailResult> {
  try {
    return await sending;
  } catch (error) {
    database.err('Message')(error);
    return failedResult((error instanceof Error && error.message) || translate('An unknown error occured.'));
  }
}

/** Who asks again for what is still on its way gets the answer to the first asking. */
function once(channel: typeof sendEmail, request: MessageWrapper): Promise<MailResult> {
  const content = contentKeyOf(request);
  const result = underWay.get(content) ?? attempt(channel({ ...request })).finally(() => underWay.delete(content));
  underWay.set(content, result);
  return result;
}

async function send(request: MessageWrapper): Promise<MailResult> {
  const { type, to, mobile } = request;
  if (type === 'Email' && to) return once(sendEmail, request);
  if (type === 'Message' && to) return once(sendMessage, request);
  if ((type === 'SMS' || type === 'Phone') && mobile) return once(sendText, request);
  return { status: 'noRecipient' };
}

async function open(request: MessageWrapper): Promise<MailResult> {
  if (request.type !== 'Phone') await navigate.toPageWith('message.html', () => bb.set('messageWrapper', request));
  else if (request.mobile) contact.call(request.mobile);
  else void message.alert('Mobile Number is blank', { title: 'Blank Number' });
  return { status: 'opened' };
}

/** A colleague's reply needs the staff code, which a message to the office gets when it names no sender. */
export function senderOf({ type, from }: MessageWrapper): string | undefined {
  if (type === 'Message') return undefined;
  const override = message.SMTPType().toLowerCase() === 'brantlow' && getSetting('EmailOverride').value;
  return override || from || current.user.cemail;
}

/** What is not opened for writing goes as it would from there. */
const unopened = (request: MessageWrapper) => ({ ...request, from: senderOf(request), folder: 'sent' });

/** Tells a user who pressed a button why nothing has left. */
async function showError({ status, error }: MailResult): Promise<void> {
  const problem = status === 'noRecipient' ? 'There is nobody to send this message to.' : error;
  if (problem) await message.alert(problem, { title: 'MESSAGE FAILED' });
}

/** The one road of every e-mail, text message, call and message to the office. No send rejects. */
export const mail = {
  wrapper,
  /** Sends at once with the action "Send" or without `modal`; else it opens the compose screen, or dials. */
  init(request: MessageWrapper): Promise<MailResult> {
    if (request.action === 'Send') return send(request);
    return request.modal === false ? send(unopened(request)) : open(request);
  },
  sendSMS: (request: MessageWrapper): Promise<MailResult> => once(sendText, request),
  /** Sends what lies in the outbox. */
  sendPendingMessage: (row: number, silent = false): Promise<MailResult> =>
    attempt(sendPendingMessage(row, { silent })),
  recordDeliveredMessages,
  hasLeftApp,
  showError,
  attachmentFields,
  del: deleteMessage,
  // Offered by name; the app itself has no caller.
  save: saveMessage,
};
