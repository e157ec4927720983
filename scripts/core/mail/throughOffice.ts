import { addReason } from '#core/sync/requests/syncDialogs';
import { isRefusedJob } from '#core/sync/sending/typedJobs';
import { sync } from '#core/sync/sync';
import { checkConnection } from '#core/sync/wire/connection';
import { checkLogin, isLoginAccepted } from '#core/user/credentials';
import type { SignedOutUser } from '#core/user/signedOutUsers';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { database } from '#database/database';
import type { Chat } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { createQueue } from '#values/queue';
import { renumberedTextsOf, resolveStoredJobNumber } from './newJobs';
import { isUnsentMessage, outboxDetailsOf, readDeliveredMessages, readUnsentMessages } from './outbox';
import { failedResult, type MailResult } from './wrapper';

/**
 * The attachments that the office already has: the GUID of the message and the row ID of the file, with a space between
 * them. If the message itself fails, they aren't sent again with it.
 */
const sentAttachments = new Set<string>();
events.on('sessionReset', () => sentAttachments.clear());

/** Sends one message at a time, because there is only one sync ID and one spinner. */
const enqueueSending = createQueue();

/** Sends the attachments of a message to the office. Returns why one wasn't stored, or undefined if all are. */
async function sendAttachments(row: Chat): Promise<string | undefined> {
  const { attachids = [] } = outboxDetailsOf(row);
  for (const id of attachids.filter((fileId) => !sentAttachments.has(`${row.guid} ${fileId}`))) {
    await sync.newSyncID();
    const result = await sync.sendFileRow(id, row.guid);
    const isClosed = await sync.finaliseSync();
    if (result.outcome !== 'done' || !isClosed) return addReason('The office did not take an attachment.', result);
    sentAttachments.add(`${row.guid} ${id}`);
  }
  return undefined;
}

/**
 * Sends a message to the office, after its attachments. Moves it out of the outbox when the office has it. The status
 * "A" tells the office that the message is new.
 */
async function sendWithAttachments(row: Chat, silent: boolean): Promise<MailResult> {
  const db = database.getDb();
  const sentColumns = { tableID: row.tableID, chfolder: outboxDetailsOf(row).folder, chhistory: '' };
  const failure = await sendAttachments(row);
  if (failure) return failedResult(failure);
  const result = await sync.sendRows(silent, { Chat: [{ ...row, ...sentColumns, chsyncstatus: 'A' }] });
  if (result.outcome !== 'done') return failedResult(addReason('The office did not take the message.', result));
  await chat.save({ ...sentColumns, chhistory: row.chhistory }, { bypass: true, db }).catch(chat.err);
  return { status: 'sent' };
}

const offlineResult = () => failedResult(translate('You are not connected to the internet.'));

/**
 * Sends a message from the outbox. If that fails, the message stays there. Perhaps the office has it, and only the
 * reply was lost. With the next try, the office recognises the message by its GUID, so that it doesn't reach anybody
 * twice. `onSent` is called if this call has sent the message, and not another one before it.
 */
export function sendFromOutbox(tableID: number, silent: boolean, onSent: (row: Chat) => unknown): Promise<MailResult> {
  const db = database.getDb();
  return enqueueSending(async () => {
    // Without a network, `isOffline` ends this before `checkConnection` shows a message. The caller shows one already.
    if (db !== database.getDb() || isOffline() || !(await checkConnection(silent))) return offlineResult();
    const [storedRow] = await chat.getByTid(tableID);
    if (!storedRow || !isUnsentMessage(storedRow)) return { status: 'sent' };
    // The office has refused the new job of this message, because its number is taken. Sending it again would ask the
    // user for another number once more.
    if (silent && isRefusedJob(outboxDetailsOf(storedRow).job ?? ''))
      return failedResult(translate('The office did not take the message.'));
    const row = await resolveStoredJobNumber(storedRow);
    const result = await sendWithAttachments(row, silent);
    if (result.status !== 'sent' || db !== database.getDb()) return result;
    await onSent(row);
    // If the app ends before this, `closeDeliveredMessages` finds the message by its details in the next session.
    await chat.save({ tableID, chhistory: '' }, { bypass: true, db }).catch(chat.err);
    return result;
  });
}

/**
 * Sends the automatic messages of a user who has signed out, in the name of that user. Messages about jobs that the
 * office doesn't have yet stay in the outbox. The sent ones are added to the diary when the user signs in again.
 */
export const sendAutomaticMessagesOf = ({ username, user, db, login }: SignedOutUser): Promise<void> =>
  enqueueSending(async () => {
    for (const row of await readUnsentMessages(db)) {
      const { folder: chfolder, isAutomatic, job = '' } = outboxDetailsOf(row);
      if (!isAutomatic || (await removal.isNeverSent(job, db))) continue;
      const hasSignedInAgain = db === database.getDb();
      if (hasSignedInAgain || isOffline()) return;
      const texts = renumberedTextsOf(row);
      const message = { ...row, ...texts, chfolder, chhistory: '', chsyncstatus: 'A' };
      const { outcome } = await sync.sendRows(true, { Chat: [message] }, login(), user);
      if (outcome === 'done') await chat.save({ tableID: row.tableID, ...texts, chfolder }, { bypass: true, db });
      // If the office has refused only this message, but still accepts the password, continue with the next one.
      else if (outcome !== 'refused' || !isLoginAccepted(await checkLogin(username, login().password))) return;
    }
  });

/**
 * Completes the messages that the office has, although the app was stopped before it received the reply. `onSent` adds
 * them to the diary.
 */
export const completeDeliveredMessages = (onSent: (row: Chat) => unknown): Promise<void> =>
  enqueueSending(async () => {
    const db = database.getDb();
    for (const row of await readDeliveredMessages()) {
      if (db !== database.getDb()) return;
      await chat.save({ tableID: row.tableID, chhistory: '' }, { bypass: true, db });
      await onSent(row);
    }
  });
