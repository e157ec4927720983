import { withReason } from '#core/sync/requests/askedByUser';
import { checkConnection } from '#core/sync/requests/connection';
import { isRefusedJob } from '#core/sync/sending/typedJobs';
import { sync } from '#core/sync/sync';
import { isOffline } from '#core/view/layers/networkCheck';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import type { Chat } from '#database/rows';
import { device } from '#device/device';
import { file } from '#records/files/file';
import { chat } from '#records/messages/chat';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { digest } from '#values/text/digest';
import { turns } from '#values/turns';
import { waitingOfNewJob } from './newJobs';
import { arrived, isUnsent, lodge, type Slip, slipOf, withdraw } from './outbox';
import { unfinished } from './unfinished';
import { contentOf, failed, type MailResult, type MessageWrapper } from './wrapper';

interface Attempt {
  /** Ties the files to their message. */
  guid: string;
  /** The files that the office has already. */
  taken: Set<number | string>;
}

/** Perhaps only the office's answer was lost: a second try under the same guid lets it see that it has the message. */
const attempts = new Map<string, Attempt>();
events.on('sessionReset', () => attempts.clear());

/** The app may be stopped between two tries of what somebody writes. */
function begin(content: string, draft?: string): Attempt {
  const { tried } = unfinished.get(draft) ?? {};
  return { guid: tried?.content === content ? tried.guid : device.randomId(), taken: new Set() };
}

/** There is one sync id at a time, and one busy indicator. */
const inTurn = turns();

/** Answers why one was not taken. */
async function sendFiles({ attachids = [] }: Slip, { guid, taken }: Attempt): Promise<string | undefined> {
  for (const id of attachids.filter((one) => !taken.has(one))) {
    await sync.newSyncID();
    const answer = await sync.sendFileRow(id, guid);
    const isClosed = await sync.finaliseSync();
    if (answer.outcome !== 'done' || !isClosed) return withReason('The office did not take an attachment.', answer);
    taken.add(id);
  }
  return undefined;
}

/** Sends a message of the outbox, its files first. It leaves the outbox only when the office has it. */
async function post(row: Chat, attempt: Attempt, silent = false): Promise<MailResult> {
  const [db, slip] = [database.getDb(), slipOf(row)];
  const filed = { tableID: row.tableID, chfolder: slip.folder, chhistory: '' };
  const fault = await sendFiles(slip, attempt);
  if (fault) return failed(fault);
  const answer = await sync.sendRows(silent, { Chat: [{ ...row, ...filed, chsyncstatus: 'A' }] });
  if (answer.outcome !== 'done') return failed(withReason('The office did not take the message.', answer));
  await chat.save(filed, { bypass: true, db }).catch(chat.err);
  return { status: 'sent' };
}

const notConnected = () => failed(translate('You are not connected to the internet.'));

/** A report keeps its row when it is signed or printed anew: with other bytes in a file it is another message. */
async function identityOf(request: MessageWrapper): Promise<string> {
  const parts = [contentOf(request)];
  for (const id of request.attachids ?? []) parts.push(await digest((await file.getByTid(id))[0]?.fidata ?? ''));
  return digest(parts.join());
}

async function deliver(request: MessageWrapper): Promise<MailResult> {
  // Whoever sends tells his user why nothing has left: one message about the network is enough.
  if (isOffline() || !(await checkConnection())) return notConnected();
  const [db, content] = [database.getDb(), await identityOf(request)];
  if (db !== database.getDb()) return notConnected();
  const { draft } = request;
  const attempt = attempts.get(content) ?? begin(content, draft);
  attempts.set(content, attempt);
  const tableID = await lodge(request, { guid: attempt.guid });
  const { wanted } = unfinished.get(draft) ?? {};
  // From here on, the outbox has it.
  if (draft && wanted) unfinished.add(draft, { wanted: undefined });
  const [row] = db === database.getDb() ? await chat.getByTid(tableID) : [];
  if (!row) return failed(translate('The office did not take the message.'));
  const result = await post(row, attempt);
  // After a failure the sender has the text, and his next try is a new row.
  if (result.status === 'sent') attempts.delete(content);
  else if (draft && db === database.getDb()) unfinished.add(draft, { wanted, tried: { content, guid: attempt.guid } });
  if (result.status !== 'sent') await withdraw(tableID, db).catch(chat.err);
  return result;
}

/** Hands a message to the office at once. Nothing is queued for later. */
export const throughOffice = (request: MessageWrapper): Promise<MailResult> =>
  spinner.during(() => inTurn(() => deliver(request)));

/** What could not be sent, and is not being written any more, waits in the outbox for its user. */
export async function putAside(request: MessageWrapper): Promise<void> {
  const [db, content] = [database.getDb(), await identityOf(request)];
  if (db !== database.getDb()) return;
  await lodge(request, attempts.get(content) ?? begin(content, request.draft));
  unfinished.delete(request.draft);
}

/** Sends what lies in the outbox, under its old guid; it stays there when that fails. `left` runs for the one send that took it. */
export function fromOutbox(tableID: number, silent: boolean, left: (row: Chat) => unknown): Promise<MailResult> {
  const db = database.getDb();
  return inTurn(async () => {
    if (db !== database.getDb() || !(await checkConnection(silent))) return notConnected();
    const [stored] = await chat.getByTid(tableID);
    if (!stored || !isUnsent(stored)) return { status: 'sent' };
    // Its user knows, and has put off the question about its number.
    if (silent && isRefusedJob(slipOf(stored).job ?? ''))
      return failed(translate('The office did not take the message.'));
    const row = await waitingOfNewJob(stored);
    const result = await post(row, { guid: row.guid, taken: new Set() }, silent);
    if (result.status === 'sent' && db === database.getDb()) await left(row);
    return result;
  });
}

/** Closes the messages that have come back from the office as sent, without an answer to their send. */
export const closeArrived = (left: (row: Chat) => unknown): Promise<void> =>
  inTurn(async () => {
    const db = database.getDb();
    for (const row of await arrived()) {
      if (db !== database.getDb()) return;
      await chat.save({ tableID: row.tableID, chhistory: '' }, { bypass: true, db });
      await left(row);
    }
  });
