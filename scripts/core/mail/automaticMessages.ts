import { findSignedOutUsers, sendChangesOfSignedOutUsers } from '#core/user/signedOutUsers';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { shareRunningCall } from '#values/queue';
import { addToOutbox, outboxDetailsOf, readDeliveredMessages, readUnsentMessages } from './outbox';
import type { MessageWrapper } from './wrapper';

/*
 * Messages that the app writes by itself, for example if a customer isn't satisfied, or if somebody signs out. The user
 * doesn't know of these messages. So the app retries to send them until the server has them.
 */

/** Loads the code that sends messages only when there is one to send, because this file is needed at the start. */
const loadMail = async () => (await import('./mail')).mail;

/** Sends a message from the outbox without disturbing the user. Returns whether it was sent. */
async function sendQuietly(tableID: number): Promise<boolean> {
  const mail = await loadMail();
  return !isOffline() && mail.hasLeftApp(await mail.sendPendingMessage(tableID, true));
}

/**
 * Whether the server sends this message to its recipient. Otherwise, the user sends it with another app of the device,
 * or the message can't be sent. "Quillcast" is the server's service for text messages, "Brantlow" the server itself.
 */
export function isSentByServer({ type, to, mobile }: MessageWrapper): boolean {
  if (type === 'SMS') return !!mobile && message.SMSType() === 'Quillcast';
  return !!to && (type === 'Message' || (type === 'Email' && message.SMTPType() === 'Brantlow'));
}

/**
 * Whether the office has turned off e-mails or text messages, whichever this message is. If the app has written it by
 * itself, the user isn't told that it can't be sent, because they could do nothing about it.
 */
export function isChannelDisabled({ type }: MessageWrapper): boolean {
  const channel = getSetting(type === 'SMS' ? 'SMSInterface' : 'EmailInterface');
  return !channel.value || channel.check('Disabled');
}

/**
 * Stores an automatic message in the outbox, calls `onStored`, and tries to send the message. If the server can't be
 * reached, the app retries later. Returns whether the message was sent at once.
 */
export async function sendMessageWhenPossible(request: MessageWrapper, onStored?: () => unknown): Promise<boolean> {
  const { username } = current.sync;
  const tableID = await addToOutbox(request, { isAutomatic: true });
  await onStored?.();
  if (username !== current.sync.username) return false;
  return sendQuietly(tableID);
}

/**
 * Sends the message that the office wants for an event, such as "Logout". If the message can't be sent, the user only
 * sees a short notice, so that they can continue with their work.
 */
export async function sendStatusMessage(update: MessageWrapper): Promise<void> {
  if (isSentByServer(update)) return void (await sendMessageWhenPossible(update));
  const { error } = await (await loadMail()).init(update);
  if (error && !isChannelDisabled(update)) message.popup(error, 'long');
}

/**
 * Sends the automatic messages in the outbox. The app calls this after each sync, because it knows then that the server
 * can be reached. Messages that the user has written stay in the outbox until the user sends them.
 */
export async function sendAutomaticMessages(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  if ((await readDeliveredMessages()).length) await (await loadMail()).recordDeliveredMessages();
  for (const row of await readUnsentMessages())
    if (outboxDetailsOf(row).isAutomatic && username === current.sync.username) await sendQuietly(row.tableID);
}

/**
 * Sends what other users of this device couldn't send before they signed out: their changes, then their automatic
 * messages. Both are sent in their names.
 */
export const sendForSignedOutUsers = shareRunningCall(async (): Promise<void> => {
  await sendChangesOfSignedOutUsers();
  const { sendAutomaticMessagesOf } = await import('./throughServer');
  for (const signedOutUser of await findSignedOutUsers()) await sendAutomaticMessagesOf(signedOutUser);
});
