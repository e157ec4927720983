import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { isOwnNumber, presentNumber } from '#database/reading/jobNumbers';
import type { Chat } from '#database/rows';
import { chat } from '#records/messages/chat';
import { slipOf } from './outbox';
import type { MessageWrapper } from './wrapper';

/*
 * A new job goes by a number of the device's own, which means nothing to a customer, and perhaps another job to the
 * office. So the job goes first, and its messages bear the number that it gets.
 */

async function sendJob(number: string): Promise<void> {
  if (presentNumber(number) !== number) return;
  const db = database.getDb();
  await sync.askAll({ silent: true, userDriven: true, rp: number });
  if (db !== database.getDb()) throw new Error('Its user has signed out.');
}

/** What the app itself has written of the job; in anybody's own sentences six digits may be a telephone number. */
const renamed = (own: string, number: string) => (text?: string) =>
  text?.replace(new RegExp(`(^|,|Ref: |For Job: )${own}\\b`, 'gm'), `$1${number}`);

const named = ({ number, rpidnumber }: MessageWrapper): string => number || rpidnumber || '';

export const hasNewJob = (request: MessageWrapper): boolean => isOwnNumber(named(request));

export async function ofNewJob(request: MessageWrapper): Promise<MessageWrapper> {
  const { subject, message, attachments } = request;
  const own = named(request);
  await sendJob(own);
  const number = presentNumber(own);
  const rename = renamed(own, number);
  const texts = { subject: rename(subject), message: rename(message), attachments: rename(attachments) };
  return { ...request, ...texts, number, rpidnumber: request.rpidnumber && number };
}

/** The same for a message that has waited in the outbox, perhaps since before its job got its number. */
export async function waitingOfNewJob(row: Chat): Promise<Chat> {
  const { job: own = '', ...slip } = slipOf(row);
  if (!isOwnNumber(own)) return row;
  await sendJob(own);
  const [now = row] = await chat.getByTid(row.tableID);
  const job = presentNumber(now.rpidnumber || own);
  const rename = renamed(own, job);
  const texts = {
    chsubject: rename(now.chsubject) ?? '',
    chmessage: rename(now.chmessage) ?? '',
    chattachments: rename(now.chattachments) ?? '',
    chnumber: rename(now.chnumber) ?? '',
    chhistory: JSON.stringify({ ...slip, job }),
  };
  await chat.save({ tableID: row.tableID, ...texts }, { bypass: true });
  return { ...now, ...texts };
}
