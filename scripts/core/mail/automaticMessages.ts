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

async function sendQuietly(tableID: number): Promise<boolean> {
  const mail = await loadMail();
  return !isOffline() && mail.hasLeftApp(await mail.sendPendingMessage(tableID, true));
}

/** If this is false, the user sends the message with another app of the device, or it can't be sent. */
export function isSentByServer({ type, to, mobile }: MessageWrapper): boolean {
  if (type === 'SMS') return !!mobile && message.SMSType() === 'Quillcast';
  return !!to && (type === 'Message' || (type === 'Email' && message.SMTPType() === 'Brantlow'));
}

/** If this is true, an automatic message fails silently, because the user could do nothing about it. */
export function isChannelDisabled({ type }: MessageWrapper): boolean {
  const channel = getSetting(type === 'SMS' ? 'SMSInterface' : 'EmailInterface');
  return !channel.value || channel.check('Disabled');
}

/** Returns whether the message was sent at once. Otherwise, the app retries later. */
export async function sendMessageWhenPossible(request: MessageWrapper, onStored?: () => unknown): Promise<boolean> {
  const { username } = current.sync;
  const tableID = await addToOutbox(request, { isAutomatic: true });
  await onStored?.();
  if (username !== current.sync.username) return false;
  return sendQuietly(tableID);
}

/** For an event about which the office wants to know, such as "Logout". */
export async function sendStatusMessage(update: MessageWrapper): Promise<void> {
  if (isSentByServer(update)) return void (await sendMessageWhenPossible(update));
  const { error } = await (await loadMail()).init(update);
  if (error && !isChannelDisabled(update)) message.popup(error, 'long');
}

/**
 * Call this after a sync, because the server can be reached then. Messages that the user has written stay in the outbox
 * until the user sends them.
 */
export async function sendAutomaticMessages(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  if ((await readDeliveredMessages()).length) await (await loadMail()).recordDeliveredMessages();
  for (const row of await readUnsentMessages())
    if (outboxDetailsOf(row).isAutomatic && username === current.sync.username) await sendQuietly(row.tableID);
}

/** Sends what other users of this device couldn't send before they signed out. Everything is sent in their names. */
export const sendForSignedOutUsers = shareRunningCall(async (): Promise<void> => {
  await sendChangesOfSignedOutUsers();
  const { sendAutomaticMessagesOf } = await import('./throughServer');
  for (const signedOutUser of await findSignedOutUsers()) await sendAutomaticMessagesOf(signedOutUser);
});
