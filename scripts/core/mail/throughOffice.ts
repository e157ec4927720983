import { checkConnection } from '#core/sync/requests/connection';
import { sync } from '#core/sync/sync';
import { spinner } from '#core/view/layers/spinner';
import { database } from '#database/database';
import { device } from '#device/device';
import { chat } from '#records/messages/chat';
import { events } from '#session/events';
import { translate } from '#session/language/translation';
import { turns } from '#values/turns';
import { contentOf, failed, type MailResult, type MessageWrapper } from './wrapper';

interface Attempt {
  /** Ties the files to their message. */
  guid: string;
  /** The files that the office has already. */
  taken: Set<number | string>;
}

/** Perhaps only the office's answer was lost: a second try under the same guid lets it see that it has the message. */
const unfinished = new Map<string, Attempt>();
events.on('sessionReset', () => unfinished.clear());

/** There is one sync id at a time, and one busy indicator. */
const inTurn = turns();

async function sendFiles({ attachids = [] }: MessageWrapper, { guid, taken }: Attempt): Promise<boolean> {
  for (const id of attachids.filter((one) => !taken.has(one))) {
    await sync.setManualSync(true);
    const isTaken = await sync.sendRemovalFile(true, id, guid);
    const isClosed = await sync.finaliseSync();
    if (!isTaken || !isClosed) return false;
    taken.add(id);
  }
  return true;
}

/** It lies in the outbox until the office has it: a battery that dies meanwhile leaves nothing among the sent. */
async function sendRow(request: MessageWrapper, { guid }: Attempt): Promise<boolean> {
  const untracked = { bypass: true, db: database.getDb() };
  const chfolder = request.folder ?? '';
  const [tableID] = await chat.add({ ...request, guid, folder: 'outbox', bypass: true });
  const [row] = await chat.getByTid(tableID);
  const isTaken = !!row && (await sync.sendManual(false, { Chat: [{ ...row, chfolder, chsyncstatus: 'A' }] }));
  const settled = isTaken ? chat.save({ tableID, chfolder }, untracked) : chat.del(tableID, untracked);
  await settled.catch(chat.err);
  return isTaken;
}

async function deliver(request: MessageWrapper): Promise<MailResult> {
  if (!(await checkConnection())) return failed(translate('You are not connected to the internet.'));
  const content = contentOf(request);
  const attempt = unfinished.get(content) ?? { guid: device.randomId(), taken: new Set() };
  unfinished.set(content, attempt);
  if (!(await sendFiles(request, attempt))) return failed(translate('The office did not take an attachment.'));
  if (!(await sendRow(request, attempt))) return failed(translate('The office did not take the message.'));
  unfinished.delete(content);
  return { status: 'sent' };
}

/** Hands a message to the office at once, its files first. Nothing is queued for later. */
export const throughOffice = (request: MessageWrapper): Promise<MailResult> =>
  inTurn(() => spinner.during(() => deliver(request)));
