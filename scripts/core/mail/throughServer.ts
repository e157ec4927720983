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

/** If sending the message itself fails, the next try doesn't upload its attachments again. */
const sentAttachments = new Set<string>();
events.on('sessionReset', () => sentAttachments.clear());

/** Sends one message at a time, because there is only one sync ID and one spinner. */
const enqueueSending = createQueue();

/** Returns the error if an upload fails. */
async function sendAttachments(row: StoredMessage): Promise<string | undefined> {
  const { attachids: fileIds = [] } = outboxDetailsOf(row);
  const keyOf = (fileId: number | string) => `${row.guid} ${fileId}`;
  for (const fileId of fileIds.filter((id) => !sentAttachments.has(keyOf(id)))) {
    // Each upload is an action of its own, which `finaliseSync` ends.
    await sync.newSyncID();
    const result = await sync.sendFileRow(fileId, row.guid);
    const isSessionFinished = await sync.finaliseSync();
    if (result.outcome !== 'done' || !isSessionFinished)
      return addReason('The office did not take an attachment.', result);
    sentAttachments.add(keyOf(fileId));
  }
  return undefined;
}

async function sendWithAttachments(row: StoredMessage, silent: boolean): Promise<MailResult> {
  const db = database.getDb();
  const { folder } = outboxDetailsOf(row);
  const failure = await sendAttachments(row);
  if (failure) return failedResult(failure);
  // "A" means that the row is new. The details in `chhistory` are only for this device.
  const sentRow = { ...row, chfolder: folder, chhistory: '', chsyncstatus: 'A' };
  const result = await sync.sendRows(silent, { Chat: [sentRow] });
  if (result.outcome !== 'done') return failedResult(addReason('The office did not take the message.', result));
  // Keep `chhistory` until the diary of the job lists the message.
  const movedRow = { tableID: row.tableID, chfolder: folder, chhistory: row.chhistory };
  await chat.save(movedRow, { bypass: true, db }).catch(chat.err);
  return { status: 'sent' };
}

const offlineResult = () => failedResult(translate('You are not connected to the internet.'));

/**
 * If sending fails, the message stays in the outbox. It can be sent again, because the server recognises repeated
 * messages by their GUID. With `silent`, the user isn't asked or told anything.
 */
export function sendFromOutbox(
  tableID: number,
  silent: boolean,
  onSent: (row: StoredMessage) => unknown,
): Promise<MailResult> {
  const db = database.getDb();
  const hasUserChanged = () => db !== database.getDb();
  return enqueueSending(async () => {
    // Check `isOffline` first, because `checkConnection` would also tell the user that there is no network.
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
    // Delete the details last. If the app ends before, `completeDeliveredMessages` calls `onSent` in the next session.
    await chat.save({ tableID, chhistory: '' }, { bypass: true, db }).catch(chat.err);
    return result;
  });
}

/**
 * Messages about jobs that aren't on the server yet stay in the outbox. The sent messages are added to the diary when
 * the user signs in again.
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

/** For messages that the server has received, although the app ended before it could call `onSent`. */
export const completeDeliveredMessages = (onSent: (row: StoredMessage) => unknown): Promise<void> =>
  enqueueSending(async () => {
    const db = database.getDb();
    for (const row of await readDeliveredMessages()) {
      if (db !== database.getDb()) return; // another user has signed in
      // Delete the details, by which the message was found. Otherwise it would get a second diary entry.
      await chat.save({ tableID: row.tableID, chhistory: '' }, { bypass: true, db });
      await onSent(row);
    }
  });
