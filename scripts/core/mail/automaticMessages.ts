import { findSignedOutUsers, sendChangesOfSignedOutUsers } from '#core/user/signedOutUsers';
import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { shareRunningCall } from '#values/queue';
import { addToOutbox, outboxDetailsOf, readDeliveredMessages, readUnsentMessages } from './outbox';
import type { MessageWrapper } from './wrapper';

const loadMail = async () => (await import('./mail')).mail;

async function sendQuietly(tableID: number): Promise<boolean> {
  const mail = await loadMail();
  return !isOffline() && mail.hasLeftApp(await mail.sendPendingMessage(tableID, true));
}

export function isSentByOffice({ type, to, mobile }: MessageWrapper): boolean {
  if (type === 'SMS') return !!mobile && message.SMSType() === 'Quillcast';
  return !!to && (type === 'Message' || (type === 'Email' && message.SMTPType() === 'Brantlow'));
}

/**
 * Whether the office sends nothing of this kind. Of a message that the app has written by itself nobody need hear then: no
 * second try would help.
 */
export function isChannelDisabled({ type }: MessageWrapper): boolean {
  const way = getSetting(type === 'SMS' ? 'SMSInterface' : 'EmailInterface');
  return !way.value || way.check('Disabled');
}

/**
 * For a message that nobody wrote, and nobody would send again: it waits in the outbox until the office can be reached.
 * `lodged` runs once it lies there. Answers whether it went at once.
 */
export async function sendWhenPossible(request: MessageWrapper, lodged?: () => unknown): Promise<boolean> {
  const { username } = current.sync;
  const tableID = await addToOutbox(request, { isAutomatic: true });
  await lodged?.();
  if (username !== current.sync.username) return false;
  return sendQuietly(tableID);
}

/** A status update's message holds nobody up. */
export async function sendStatusMessage(update: MessageWrapper): Promise<void> {
  if (isSentByOffice(update)) return void (await sendWhenPossible(update));
  const { error } = await (await loadMail()).init(update);
  if (error && !isChannelDisabled(update)) message.popup(error, 'long');
}

/** For when the office has just answered. What somebody has written himself waits for him. */
export async function sendAutomaticMessages(): Promise<void> {
  const { username } = current.sync;
  if (!username) return;
  if ((await readDeliveredMessages()).length) await (await loadMail()).recordDeliveredMessages();
  for (const row of await readUnsentMessages())
    if (outboxDetailsOf(row).isAutomatic && username === current.sync.username) await sendQuietly(row.tableID);
}

/** What others have left on this device goes in their names: their changes, then what the app has written for them. */
export const sendForSignedOutUsers = shareRunningCall(async (): Promise<void> => {
  await sendChangesOfSignedOutUsers();
  const { sendAutomaticMessagesOf } = await import('./throughOffice');
  for (const leaver of await findSignedOutUsers()) await sendAutomaticMessagesOf(leaver);
});
