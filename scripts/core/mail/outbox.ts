import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { StoredMessage } from '#database/rows';
import { device } from '#device/device';
import { markDocumentsAsSent } from '#records/files/documentFingerprints';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import type { MessageWrapper } from './wrapper';

/**
 * What the app needs to know when it sends a message from the outbox, beyond the columns of its row. It is stored as
 * JSON in the column `chhistory` until the message is sent and in the diary. It is never sent to the server.
 */
export interface OutboxDetails extends Pick<MessageWrapper, 'folder' | 'attachids' | 'feedback'> {
  /** The latest number of the job to whose diary the message is added. */
  job?: string;
  /** The number of the job that is in the texts of the message, if the job has got another one since. */
  named?: string;
  /** The app has written the message, and sends it again by itself. */
  isAutomatic?: boolean;
}

/**
 * Whether a message is still in the outbox. If the server already has it, the message has a key of the server (`mid`).
 */
export const isUnsentMessage = ({ chfolder, mid }: Pick<StoredMessage, 'chfolder' | 'mid'>): boolean =>
  chfolder === 'outbox' && !mid;

export const outboxDetailsOf = ({ chhistory }: StoredMessage): OutboxDetails => ({
  folder: 'sent',
  ...JSON.parse(chhistory || '{}'),
});

/** Returns the number of the job to whose diary a message is added. By default, this is the current job. */
export const jobNumberOfMessage = ({ number, rpidnumber, isWithoutJob }: MessageWrapper): string =>
  number || rpidnumber || (isWithoutJob ? '' : current.removal.rnumber);

interface OutboxOptions {
  isAutomatic?: boolean;
  /** The row ID of an older version of the message. It is replaced, because the user has changed the text. */
  replacedId?: number;
}

/**
 * Stores a message in the outbox of the current user, so that it isn't lost if the app ends before the message is sent.
 * Returns the row ID of the message.
 */
export async function addToOutbox(
  request: MessageWrapper,
  { isAutomatic = false, replacedId }: OutboxOptions = {},
): Promise<number> {
  const { folder = '', attachids, number, feedback, guid = device.randomId() } = request;
  // A message that names a job is listed among the messages of this job.
  const listedJobNumber = request.rpidnumber || number;
  const table = request.table || (request.type === 'Message' ? 'Message' : undefined);
  const numberInTexts = jobNumberOfMessage(request);
  const latestNumber = latestJobNumber(numberInTexts);
  // The texts may contain the temporary number of a new job (`named`). It is replaced before the message is sent.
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
  // With `bypass`, the next sync doesn't send the row. The outbox is sent separately.
  const [tableID] = await chat.add(
    { ...request, rpidnumber: listedJobNumber, table, guid, folder: 'outbox', bypass: true },
    { tableID: replacedRow?.tableID, chhistory: JSON.stringify(details) },
  );
  return tableID!;
}

/** Returns the messages in the outbox, the oldest first. */
export const readUnsentMessages = async (db = database.getDb()): Promise<StoredMessage[]> =>
  (await database.q({ ...chat.query({ folder: 'outbox' }, { order: 'tableID' }), db })).filter(isUnsentMessage);

/** Returns the row IDs of the files that are attached to messages in the outbox. */
export const readUnsentAttachmentIds = async (): Promise<number[]> =>
  (await readUnsentMessages()).flatMap((row) => outboxDetailsOf(row).attachids ?? []).map(Number);

/**
 * Returns the messages that the server has received, but that the diary of their job doesn't list yet, because the app
 * ended while it was sending them. Their column `chhistory` still contains the outbox details as JSON, which starts
 * with "{" (`sw`). The app deletes these details when it adds the diary entry.
 */
export const readDeliveredMessages = async (): Promise<StoredMessage[]> =>
  (await chat.get([{ name: 'chhistory', op: 'sw', val: '{' }])).filter((row) => !isUnsentMessage(row));

/** Deletes a message from the outbox. The deletion isn't sent (`bypass`), because the server never had the message. */
export const removeFromOutbox = (tableID: number, db = database.getDb()) => chat.del(tableID, { bypass: true, db });
