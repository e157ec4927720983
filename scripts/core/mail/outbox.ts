import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { StoredMessage } from '#database/rows';
import { device } from '#device/device';
import { markDocumentsAsSent } from '#records/files/documentFingerprints';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import type { MessageWrapper } from './wrapper';

/*
 * A message that the server delivers is stored in the outbox first, so that it isn't lost if the app ends:
 *
 * | `chfolder`     | `chhistory`             | What has happened                                                   |
 * | -------------- | ----------------------- | ------------------------------------------------------------------- |
 * | "outbox"       | `OutboxDetails` as JSON | the server doesn't have the message yet                             |
 * | such as "sent" | `OutboxDetails` as JSON | the server has the message, but the job's diary doesn't list it yet |
 * | such as "sent" | empty                   | everything is done                                                  |
 *
 * A message with a key of the server (`mid`) has left the outbox, whatever its folder is.
 */

/**
 * What the app needs to know for sending the message, beyond the columns of its row. Never sent to the server. Stored
 * as JSON, so the properties can't be renamed.
 */
export interface OutboxDetails extends Pick<MessageWrapper, 'folder' | 'attachids' | 'feedback'> {
  /** The latest number of the job to whose diary the message is added. */
  job?: string;
  /** The number of the job that is in the texts of the message, if the job has got another one since. */
  named?: string;
  /** The app has written the message, and sends it again by itself. */
  isAutomatic?: boolean;
}

export const isUnsentMessage = ({ chfolder, mid }: Pick<StoredMessage, 'chfolder' | 'mid'>): boolean =>
  chfolder === 'outbox' && !mid;

export const outboxDetailsOf = ({ chhistory }: StoredMessage): OutboxDetails => ({
  folder: 'sent',
  ...JSON.parse(chhistory || '{}'),
});

/** The default is the current job. */
export const jobNumberOfMessage = ({ number, rpidnumber, isWithoutJob }: MessageWrapper): string =>
  number || rpidnumber || (isWithoutJob ? '' : current.removal.rnumber);

interface OutboxOptions {
  isAutomatic?: boolean;
  /** The row ID of an older version of the message. It is replaced, because the user has changed the text. */
  replacedId?: number;
}

/** Returns the row ID of the message. */
export async function addToOutbox(
  request: MessageWrapper,
  { isAutomatic = false, replacedId }: OutboxOptions = {},
): Promise<number> {
  const { folder = '', attachids, number, feedback, guid = device.randomId() } = request;
  const listedJobNumber = request.rpidnumber || number;
  const table = request.table || (request.type === 'Message' ? 'Message' : undefined);
  const numberInTexts = jobNumberOfMessage(request);
  const latestNumber = latestJobNumber(numberInTexts);
  const details: OutboxDetails = {
    folder,
    attachids,
    feedback,
    job: latestNumber,
    named: numberInTexts,
    isAutomatic,
  };
  // Only replace the older version if it wasn't sent meanwhile. Otherwise, this message gets a new row.
  const [replacedRow] = replacedId ? (await chat.getByTid(replacedId)).filter(isUnsentMessage) : [];
  await markDocumentsAsSent(attachids);
  // With `bypass`, the next sync doesn't send the row, because the outbox is sent separately.
  const [tableID] = await chat.add(
    { ...request, rpidnumber: listedJobNumber, table, guid, folder: 'outbox', bypass: true },
    { tableID: replacedRow?.tableID, chhistory: JSON.stringify(details) },
  );
  return tableID!;
}

/** The oldest first. */
export const readUnsentMessages = async (db = database.getDb()): Promise<StoredMessage[]> =>
  (await database.q({ ...chat.query({ folder: 'outbox' }, { order: 'tableID' }), db })).filter(isUnsentMessage);

export const readUnsentAttachmentIds = async (): Promise<number[]> =>
  (await readUnsentMessages()).flatMap((row) => outboxDetailsOf(row).attachids ?? []).map(Number);

/** The diary of their job doesn't list these messages yet. */
export const readDeliveredMessages = async (): Promise<StoredMessage[]> =>
  (await chat.get([{ name: 'chhistory', op: 'sw', val: '{' }])).filter((row) => !isUnsentMessage(row));

/** The deletion isn't sent (`bypass`), because the server never had the message. */
export const removeFromOutbox = (tableID: number, db = database.getDb()) => chat.del(tableID, { bypass: true, db });
