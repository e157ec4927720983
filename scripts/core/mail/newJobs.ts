import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { Chat } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { outboxDetailsOf } from './outbox';
import type { MessageWrapper } from './wrapper';

/*
 * A new job has a temporary number, which means nothing to a customer, or a number that the user has typed. At the
 * office, another job may have the same number. So a new job is sent before its messages. Then these get the number
 * that the office has given to the job.
 */

/** Sends a job to the office, if the office doesn't have it yet. */
async function sendNewJob(jobNumber: string): Promise<void> {
  if (!(await removal.isNeverSent(jobNumber))) return;
  const db = database.getDb();
  await sync.sendPendingChanges({ silent: true, userDriven: true, rp: jobNumber });
  if (db !== database.getDb()) throw new Error('Its user has signed out.');
}

/**
 * Returns a function that replaces the number of a job in a text, but only where the app itself has written it, such as
 * "900001 - Quotation", "Ref: 900001" or "For Job: 900001". In a sentence of the user, the same digits may be a
 * telephone number.
 */
function createRenumbering(oldNumber: string, newNumber: string): (text?: string) => string | undefined {
  const escapedNumber = oldNumber.replace(/\W/g, '\\$&');
  const oldNumberInText = new RegExp(`(^|,|Ref: |For Job: )${escapedNumber}(?!\\w)`, 'gm');
  return (text) => text?.replace(oldNumberInText, (_, textBefore) => textBefore + newNumber);
}

/** Makes sure that the office has the job of a message. Returns the message with the number that the job has now. */
export async function resolveJobNumber(request: MessageWrapper): Promise<MessageWrapper> {
  const { subject, message, attachments, rpidnumber = '' } = request;
  const oldNumber = request.number || rpidnumber;
  await sendNewJob(oldNumber);
  const number = latestJobNumber(oldNumber);
  if (number === oldNumber) return request;
  const renumber = createRenumbering(oldNumber, number);
  const texts = { subject: renumber(subject), message: renumber(message), attachments: renumber(attachments) };
  return { ...request, ...texts, number, rpidnumber: rpidnumber && number };
}

/**
 * Returns the texts of a message in the outbox with the latest number of its job. Returns undefined if the job still
 * has the number that is in the texts.
 */
export function renumberedTextsOf(row: Chat): Partial<Chat> | undefined {
  const { job = '', named: numberInTexts = job, ...otherDetails } = outboxDetailsOf(row);
  if (numberInTexts === job) return undefined;
  const renumber = createRenumbering(numberInTexts, job);
  return {
    chsubject: renumber(row.chsubject) ?? '',
    chmessage: renumber(row.chmessage) ?? '',
    chattachments: renumber(row.chattachments) ?? '',
    chnumber: renumber(row.chnumber) ?? '',
    chhistory: JSON.stringify({ ...otherDetails, job }),
  };
}

/**
 * Makes sure that the office has the job of a message in the outbox. Returns the message with the number that the job
 * has now, and stores it.
 */
export async function resolveStoredJobNumber(row: Chat): Promise<Chat> {
  await sendNewJob(outboxDetailsOf(row).job ?? '');
  // If the job has got a new number, this is now in the stored details of the message.
  const [storedRow = row] = await chat.getByTid(row.tableID);
  const texts = renumberedTextsOf(storedRow);
  if (texts) await chat.save({ tableID: row.tableID, ...texts }, { bypass: true });
  return { ...storedRow, ...texts };
}
