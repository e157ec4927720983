import { addReason } from '#core/sync/requests/syncDialogs';
import { isRefusedJob } from '#core/sync/sending/typedJobs';
import { sync } from '#core/sync/sync';
import { checkConnection } from '#core/sync/wire/connection';
import { checkLogin, isAccepted } from '#core/user/credentials';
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
import { isUnsent, outboxDetailsOf, readDeliveredMessages, readUnsentMessages } from './outbox';
import { failedResult, type MailResult } from './wrapper';

/** The files that the office has already, each with the guid that ties it to its message. */
const taken = new Set<string>();
events.on('sessionReset', () => taken.clear());

/** There is one sync id at a time, and one busy indicator. */
const inTurn = createQueue();

/** Answers why one was not taken. */
async function sendFiles(row: Chat): Promise<string | undefined> {
  const { attachids = [] } = outboxDetailsOf(row);
  for (const id of attachids.filter((one) => !taken.has(`${row.guid} ${one}`))) {
    await sync.newSyncID();
    const answer = await sync.sendFileRow(id, row.guid);
    const isClosed = await sync.finaliseSync();
    if (answer.outcome !== 'done' || !isClosed) return addReason('The office did not take an attachment.', answer);
    taken.add(`${row.guid} ${id}`);
  }
  return undefined;
}

/** The files go first. It leaves the outbox only when the office has it. */
async function post(row: Chat, silent: boolean): Promise<MailResult> {
  const db = database.getDb();
  const filed = { tableID: row.tableID, chfolder: outboxDetailsOf(row).folder, chhistory: '' };
  const fault = await sendFiles(row);
  if (fault) return failedResult(fault);
  const answer = await sync.sendRows(silent, { Chat: [{ ...row, ...filed, chsyncstatus: 'A' }] });
  if (answer.outcome !== 'done') return failedResult(addReason('The office did not take the message.', answer));
  await chat.save({ ...filed, chhistory: row.chhistory }, { bypass: true, db }).catch(chat.err);
  return { status: 'sent' };
}

const notConnected = () => failedResult(translate('You are not connected to the internet.'));

/**
 * Sends what lies in the outbox; it stays there when that fails. Perhaps only the office's answer was lost: under the same
 * guid, it sees the next time that it has the message. `left` runs for the one send that took it.
 */
export function sendFromOutbox(tableID: number, silent: boolean, left: (row: Chat) => unknown): Promise<MailResult> {
  const db = database.getDb();
  return inTurn(async () => {
    // Whoever sends tells his user why nothing has left: one message about the network is enough.
    if (db !== database.getDb() || isOffline() || !(await checkConnection(silent))) return notConnected();
    const [stored] = await chat.getByTid(tableID);
    if (!stored || !isUnsent(stored)) return { status: 'sent' };
    // Its user knows, and has put off the question about its number.
    if (silent && isRefusedJob(outboxDetailsOf(stored).job ?? ''))
      return failedResult(translate('The office did not take the message.'));
    const row = await resolveStoredJobNumber(stored);
    const result = await post(row, silent);
    if (result.status !== 'sent' || db !== database.getDb()) return result;
    await left(row);
    // Until then it is recorded in the next session.
    await chat.save({ tableID, chhistory: '' }, { bypass: true, db }).catch(chat.err);
    return result;
  });
}

/**
 * What the app has written for somebody who has left goes in his name, unless it is about a job that the office doesn't have
 * yet. It is entered in the diary when he comes back.
 */
export const sendAutomaticMessagesOf = ({ username, user, db, login }: SignedOutUser): Promise<void> =>
  inTurn(async () => {
    for (const row of await readUnsentMessages(db)) {
      const { folder: chfolder, isAutomatic, job = '' } = outboxDetailsOf(row);
      if (!isAutomatic || (await removal.isNeverSent(job, db))) continue;
      if (db === database.getDb() || isOffline()) return;
      const texts = renumberedTextsOf(row);
      const message = { ...row, ...texts, chfolder, chhistory: '', chsyncstatus: 'A' };
      const { outcome } = await sync.sendRows(true, { Chat: [message] }, login(), user);
      if (outcome === 'done') await chat.save({ tableID: row.tableID, ...texts, chfolder }, { bypass: true, db });
      else if (outcome !== 'refused' || !isAccepted(await checkLogin(username, login().password))) return;
    }
  });

/** Closes the messages that have come back from the office as sent, without an answer to their send. */
export const closeDeliveredMessages = (left: (row: Chat) => unknown): Promise<void> =>
  inTurn(async () => {
    const db = database.getDb();
    for (const row of await readDeliveredMessages()) {
      if (db !== database.getDb()) return;
      await chat.save({ tableID: row.tableID, chhistory: '' }, { bypass: true, db });
      await left(row);
    }
  });
