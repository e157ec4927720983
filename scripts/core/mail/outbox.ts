import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Chat } from '#database/rows';
import { device } from '#device/device';
import { markDocumentsAsSent } from '#records/files/documentFingerprints';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import type { MessageWrapper } from './wrapper';

/** What a later send must know beyond the row. It stands in `chhistory` until the message has left, and is never sent. */
export interface OutboxDetails extends Pick<MessageWrapper, 'folder' | 'attachids' | 'feedback'> {
  /** In whose diary the message belongs. */
  job?: string;
  /** The number that its texts bear: the job may get another one while it waits. */
  named?: string;
  /** Nobody else will send it again, so the app does. */
  isAutomatic?: boolean;
}

export const isUnsent = ({ chfolder, mid }: Pick<Chat, 'chfolder' | 'mid'>): boolean => chfolder === 'outbox' && !mid;

export const outboxDetailsOf = ({ chhistory }: Chat): OutboxDetails => ({
  folder: 'sent',
  ...JSON.parse(chhistory || '{}'),
});

/** In whose diary a message is recorded. */
export const jobNumberOfMessage = ({ number, rpidnumber, isWithoutJob }: MessageWrapper): string =>
  number || rpidnumber || (isWithoutJob ? '' : current.removal.rnumber);

interface Lodging {
  isAutomatic?: boolean;
  /** The message that it takes the place of: its writer has changed it. */
  replacedId?: number;
}

/** Puts a message into the outbox of this moment's user, where a dead battery can't take it. Answers its row id. */
export async function addToOutbox(
  request: MessageWrapper,
  { isAutomatic = false, replacedId }: Lodging = {},
): Promise<number> {
  const { folder = '', attachids, number, feedback, guid = device.randomId() } = request;
  // What names a job is among that job's messages.
  const rpidnumber = request.rpidnumber || number;
  const table = request.table || (request.type === 'Message' ? 'Message' : undefined);
  const named = jobNumberOfMessage(request);
  const slip: OutboxDetails = { folder, attachids, feedback, job: latestJobNumber(named), named, isAutomatic };
  // What the office has got meanwhile stays as it was.
  const [old] = replacedId ? (await chat.getByTid(replacedId)).filter(isUnsent) : [];
  await markDocumentsAsSent(attachids);
  const [tableID] = await chat.add(
    { ...request, rpidnumber, table, guid, folder: 'outbox', bypass: true },
    { tableID: old?.tableID, chhistory: JSON.stringify(slip) },
  );
  return tableID!;
}

/** The oldest first. */
export const readUnsentMessages = async (db = database.getDb()): Promise<Chat[]> =>
  (await database.q({ ...chat.query({ folder: 'outbox' }, { order: 'tableID' }), db })).filter(isUnsent);

/** The row ids of the files that they take along. */
export const readUnsentAttachmentIds = async (): Promise<number[]> =>
  (await readUnsentMessages()).flatMap((row) => outboxDetailsOf(row).attachids ?? []).map(Number);

/** Of which the office knows, and this device does not: the app was stopped while they were under way. */
export const readDeliveredMessages = async (): Promise<Chat[]> =>
  (await chat.get([{ name: 'chhistory', op: 'sw', val: '{' }])).filter((row) => !isUnsent(row));

/** The office never had it, and must not hear of it through the change log. */
export const removeFromOutbox = (tableID: number, db = database.getDb()) => chat.del(tableID, { bypass: true, db });
