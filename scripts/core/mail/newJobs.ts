import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Chat } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { outboxDetailsOf } from './outbox';
import type { MessageWrapper } from './wrapper';

/*
 * The number of a new job is the device's own, which means nothing to a customer, or one that its user has typed: to the
 * office, either may be another job. So the job goes first, and its messages bear the number that it gets.
 */

async function sendJob(number: string): Promise<void> {
  if (!(await removal.isNeverSent(number))) return;
  const db = database.getDb();
  await sync.sendPendingChanges({ silent: true, userDriven: true, rp: number });
  if (db !== database.getDb()) throw new Error('Its user has signed out.');
}

/** What the app itself has written of the job; in anybody's own sentences six digits may be a telephone number. */
function renamed(first: string, number: string): (text?: string) => string | undefined {
  const name = new RegExp(`(^|,|Ref: |For Job: )${first.replace(/\W/g, '\\$&')}(?!\\w)`, 'gm');
  return (text) => text?.replace(name, (_, before) => before + number);
}

export async function resolveJobNumber(request: MessageWrapper): Promise<MessageWrapper> {
  const { subject, message, attachments, rpidnumber = '' } = request;
  const own = request.number || rpidnumber;
  await sendJob(own);
  const number = latestJobNumber(own);
  if (number === own) return request;
  const rename = renamed(own, number);
  const texts = { subject: rename(subject), message: rename(message), attachments: rename(attachments) };
  return { ...request, ...texts, number, rpidnumber: rpidnumber && number };
}

/** What a message says of its job, where that has got another number since; else nothing. */
export function renumberedTextsOf(row: Chat): Partial<Chat> | undefined {
  const { job = '', named = job, ...slip } = outboxDetailsOf(row);
  if (named === job) return undefined;
  const rename = renamed(named, job);
  return {
    chsubject: rename(row.chsubject) ?? '',
    chmessage: rename(row.chmessage) ?? '',
    chattachments: rename(row.chattachments) ?? '',
    chnumber: rename(row.chnumber) ?? '',
    chhistory: JSON.stringify({ ...slip, job }),
  };
}

/** The same for a message that has waited in the outbox, perhaps since before its job got its number. */
export async function resolveStoredJobNumber(row: Chat): Promise<Chat> {
  await sendJob(outboxDetailsOf(row).job ?? '');
  const [now = row] = await chat.getByTid(row.tableID);
  const texts = renumberedTextsOf(now);
  if (texts) await chat.save({ tableID: row.tableID, ...texts }, { bypass: true });
  return { ...now, ...texts };
}
