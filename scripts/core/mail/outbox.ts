import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Chat } from '#database/rows';
import { device } from '#device/device';
import { markDocumentsAsSent } from '#records/files/documentFingerprints';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import type { MessageWrapper } from './wrapper';

/**
 * What the app needs to know when it sends a message from the outbox, beyond the columns of its row. It is stored as
 * JSON in the column `chhistory` until the message is sent and in the diary. The office never gets it.
 */
export interface OutboxDetails extends Pick<MessageWrapper, 'folder' | 'attachids' | 'feedback'> {
  /** The latest number of the job to whose diary the message is added. */
  job?: string;
  /** The number of the job that is in the texts of the message, if the job has got another one since. */
  named?: string;
  /** The app has written the message, and sends it again by itself. */
  isAutomatic?: boolean;
}

/** Whether a message is in the outbox and the office doesn't have it, because it has no key (`mid`) of the office. */
export const isUnsentMessage = ({ chfolder, mid }: Pick<Chat, 'chfolder' | 'mid'>): boolean =>
  chfolder === 'outbox' && !mid;

export const outboxDetailsOf = ({ chhistory }: Chat): OutboxDetails => ({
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
 * Stores a message in the outbox of the current user, so that it isn't lost if the app ends before the office has it.
 * Returns its row ID.
 */
export async function addToOutbox(
  request: MessageWrapper,
  { isAutomatic = false, replacedId }: OutboxOptions = {},
): Promise<number> {
  const { folder = '', attachids, number, feedback, guid = device.randomId() } = request;
  // A message that names a job is listed among the messages of that job.
  const rpidnumber = request.rpidnumber || number;
  const table = request.table || (request.type === 'Message' ? 'Message' : undefined);
  const named = jobNumberOfMessage(request);
  const details: OutboxDetails = { folder, attachids, feedback, job: latestJobNumber(named), named, isAutomatic };
  // If the office has got the older version in the meantime, that one stays, and this message gets a new row.
  const [replacedRow] = replacedId ? (await chat.getByTid(replacedId)).filter(isUnsentMessage) : [];
  await markDocumentsAsSent(attachids);
  const [tableID] = await chat.add(
    { ...request, rpidnumber, table, guid, folder: 'outbox', bypass: true },
    { tableID: replacedRow?.tableID, chhistory: JSON.stringify(details) },
  );
  return tableID!;
}

/** Returns the messages in the outbox, the oldest first. */
export const readUnsentMessages = async (db = database.getDb()): Promise<Chat[]> =>
  (await database.q({ ...chat.query({ folder: 'outbox' }, { order: 'tableID' }), db })).filter(isUnsentMessage);

/** Returns the row IDs of the files that are attached to messages in the outbox. */
export const readUnsentAttachmentIds = async (): Promise<number[]> =>
  (await readUnsentMessages()).flatMap((row) => outboxDetailsOf(row).attachids ?? []).map(Number);

/**
 * Returns the messages that the office has, but that aren't in the diary yet, because the app was stopped while it sent
 * them. They still have the details of the outbox, which are JSON and start with "{".
 */
export const readDeliveredMessages = async (): Promise<Chat[]> =>
  (await chat.get([{ name: 'chhistory', op: 'sw', val: '{' }])).filter((row) => !isUnsentMessage(row));

/** Deletes a message from the outbox. The deletion isn't sent, because the office never had the message. */
export const removeFromOutbox = (tableID: number, db = database.getDb()) => chat.del(tableID, { bypass: true, db });
