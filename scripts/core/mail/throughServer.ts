import { addReason } from '#core/sync/requests/syncDialogs';
import { isRefusedJob } from '#core/sync/sending/typedJobs';
import { sync } from '#core/sync/sync';
import { checkConnection } from '#core/sync/wire/connection';
import { checkLogin, isLoginAccepted } from '#core/user/credentials';
import type { SignedOutUser } from '#core/user/signedOutUsers';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import type { StoredMessage } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { replaceJobNumberInTexts, resolveStoredJobNumber } from './newJobs';
import { isUnsentMessage, outboxDetailsOf, readDeliveredMessages, readUnsentMessages } from './outbox';
import { failedResult, type MailResult } from './wrapper';

/**
 * The attachments that were already uploaded, as the GUID of the message and the row ID of the file, with a space
 * between them. If sending the message itself fails, the next try doesn't upload them again.
 */
const sentAttachments = new Set<string>();
events.on('sessionReset', () => sentAttachments.clear());

/** Sends one message at a time, because there is only one sync ID and one spinner. */
const enqueueSending = createQueue();

/**
 * Uploads the attachments of a message to the server. Returns the error if an upload fails, or undefined if all files
 * are uploaded.
 */
async function sendAttachments(row: StoredMessage): Promise<string | undefined> {
  const { attachids: fileIds = [] } = outboxDetailsOf(row);
  const keyOf = (fileId: number | string) => `${row.guid} ${fileId}`;
  for (const fileId of fileIds.filter((id) => !sentAttachments.has(keyOf(id)))) {
    // Upload each file in its own sync session. `finaliseSync` tells the server that the session is complete.
    await sync.newSyncID();
    const result = await sync.sendFileRow(fileId, row.guid);
    const isSessionFinished = await sync.finaliseSync();
    if (result.outcome !== 'done' || !isSessionFinished)
      return addReason('The office did not take an attachment.', result);
    sentAttachments.add(keyOf(fileId));
  }
  return undefined;
}

/**
 * Sends a message from the outbox to the server, after its attachments. Then moves the message from the outbox to its
 * final folder, such as "sent".
 */
async function sendWithAttachments(row: StoredMessage, silent: boolean): Promise<MailResult> {
  const db = database.getDb();
  const { folder } = outboxDetailsOf(row);
  const failure = await sendAttachments(row);
  if (failure) return failedResult(failure);
  // The status "A" means that the message is new. The details of the outbox (`chhistory`) are only for this device.
  const sentRow = { ...row, chfolder: folder, chhistory: '', chsyncstatus: 'A' };
  const result = await sync.sendRows(silent, { Chat: [sentRow] });
  if (result.outcome !== 'done') return failedResult(addReason('The office did not take the message.', result));
  // Keep the outbox details on this device until the job's diary lists the message. If the app ends before that, the
  // next session recognises by these details that the diary entry is missing. `bypass` doesn't log the change, so that
  // it isn't sent.
  const movedRow = { tableID: row.tableID, chfolder: folder, chhistory: row.chhistory };
  await chat.save(movedRow, { bypass: true, db }).catch(chat.err);
  return { status: 'sent' };
}

const offlineResult = () => failedResult(translate('You are not connected to the internet.'));

/**
 * Sends a message from the outbox to the server, and then calls `onSent`. If sending fails, the message stays in the
 * outbox and can be sent again. The server recognises repeated messages by their GUID, so nobody gets a message twice.
 * With `silent`, the user isn't asked or told anything.
 */
export function sendFromOutbox(
  tableID: number,
  silent: boolean,
  onSent: (row: StoredMessage) => unknown,
): Promise<MailResult> {
  const db = database.getDb();
  const hasUserChanged = () => db !== database.getDb();
  return enqueueSending(async () => {
    // Check `isOffline` first. `checkConnection` would tell the user that there is no network, and the caller already
    // tells them.
    if (hasUserChanged() || isOffline() || !(await checkConnection(silent))) return offlineResult();
    const [storedRow] = await chat.getByTid(tableID);
    const wasSentMeanwhile = !storedRow || !isUnsentMessage(storedRow);
    if (wasSentMeanwhile) return { status: 'sent' };
    // If the server has refused the new job of this message because its number is taken, don't send the job again in
    // the background. Otherwise the user would have to enter another number each time.
    if (silent && isRefusedJob(outboxDetailsOf(storedRow).job ?? ''))
      return failedResult(translate('The office did not take the message.'));
    const row = await resolveStoredJobNumber(storedRow);
    const result = await sendWithAttachments(row, silent);
    if (result.status !== 'sent' || hasUserChanged()) return result;
    await onSent(row);
    // Delete the details of the outbox last. If the app ends before, `completeDeliveredMessages` finds the message by
    // them and calls `onSent` in the next session. With `bypass`, the change stays on this device.
    await chat.save({ tableID, chhistory: '' }, { bypass: true, db }).catch(chat.err);
    return result;
  });
}

/**
 * Sends the automatic messages of a user who has signed out, in the name of this user. Messages about jobs that are not
 * on the server yet stay in the outbox. The sent messages are added to the diary when the user signs in again.
 */
export const sendAutomaticMessagesOf = ({ username, user, db, login }: SignedOutUser): Promise<void> =>
  enqueueSending(async () => {
    for (const row of await readUnsentMessages(db)) {
      const { folder, isAutomatic, job: jobNumber = '' } = outboxDetailsOf(row);
      if (!isAutomatic || (await removal.isNeverSent(jobNumber, db))) continue;
      const hasSignedInAgain = db === database.getDb();
      if (hasSignedInAgain || isOffline()) return;
      const updatedTexts = replaceJobNumberInTexts(row);
      const message = { ...row, ...updatedTexts, chfolder: folder, chhistory: '', chsyncstatus: 'A' };
      const silent = true;
      const { outcome } = await sync.sendRows(silent, { Chat: [message] }, login(), user);
      if (outcome === 'done') {
        await chat.save({ tableID: row.tableID, ...updatedTexts, chfolder: folder }, { bypass: true, db });
        continue;
      }
      // If the server has refused only this message, but still accepts the password, continue with the next message.
      if (outcome !== 'refused' || !isLoginAccepted(await checkLogin(username, login().password))) return;
    }
  });

/**
 * Finishes messages that the server has received, although the app ended before it could add them to the diary of their
 * job. Calls `onSent` for each message, which adds the missing diary entry.
 */
export const completeDeliveredMessages = (onSent: (row: StoredMessage) => unknown): Promise<void> =>
  enqueueSending(async () => {
    const db = database.getDb();
    for (const row of await readDeliveredMessages()) {
      if (db !== database.getDb()) return; // another user has signed in
      // Delete the outbox details, by which the message was found. Otherwise it would get a second diary entry. With
      // `bypass`, this change stays on the device.
      await chat.save({ tableID: row.tableID, chhistory: '' }, { bypass: true, db });
      await onSent(row);
    }
  });
