import { sync } from '#core/sync/sync';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import type { StoredMessage } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { chat } from '#records/messages/chat';
import { outboxDetailsOf } from './outbox';
import type { MessageWrapper } from './wrapper';

/*
 * A new job has a temporary number, which means nothing to a customer, or a number that the user has typed, which
 * another job may already have. So a new job is sent to the server before its messages. Then the final number, which
 * the server has given to the job, is inserted into the messages.
 */

/** Sends a job to the server, if it is still only on this device. */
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
function createNumberReplacer(oldNumber: string, newNumber: string): (text?: string) => string | undefined {
  const escapedNumber = oldNumber.replace(/\W/g, '\\$&');
  const oldNumberInText = new RegExp(`(^|,|Ref: |For Job: )${escapedNumber}(?!\\w)`, 'gm');
  return (text) => text?.replace(oldNumberInText, (_, textBefore) => textBefore + newNumber);
}

/**
 * Makes sure that a message contains the final number of its job. A new job is sent to the server first, which gives it
 * this number. Returns the message with the final number in its texts.
 */
export async function resolveJobNumber(request: MessageWrapper): Promise<MessageWrapper> {
  const { subject, message, attachments, rpidnumber = '' } = request;
  const oldNumber = request.number || rpidnumber;
  await sendNewJob(oldNumber);
  const number = latestJobNumber(oldNumber);
  if (number === oldNumber) return request;
  const replaceNumber = createNumberReplacer(oldNumber, number);
  const texts = {
    subject: replaceNumber(subject),
    message: replaceNumber(message),
    attachments: replaceNumber(attachments),
  };
  return { ...request, ...texts, number, rpidnumber: rpidnumber && number };
}

/**
 * Returns the texts of a message in the outbox with the latest number of its job, because the server may have replaced
 * the temporary number of a new job. If the number has not changed since the message was written, returns undefined.
 */
export function replaceJobNumberInTexts(row: StoredMessage): Partial<StoredMessage> | undefined {
  const { job: latestNumber = '', named: numberInTexts = latestNumber, ...otherDetails } = outboxDetailsOf(row);
  const hasSameNumber = numberInTexts === latestNumber;
  if (hasSameNumber) return undefined;
  const replaceNumber = createNumberReplacer(numberInTexts, latestNumber);
  return {
    chsubject: replaceNumber(row.chsubject) ?? '',
    chmessage: replaceNumber(row.chmessage) ?? '',
    chattachments: replaceNumber(row.chattachments) ?? '',
    chnumber: replaceNumber(row.chnumber) ?? '',
    chhistory: JSON.stringify({ ...otherDetails, job: latestNumber }),
  };
}

/**
 * Makes sure that a message in the outbox contains the final number of its job. A new job is sent to the server first,
 * which gives it this number. Stores and returns the changed message.
 */
export async function resolveStoredJobNumber(row: StoredMessage): Promise<StoredMessage> {
  const { job: jobNumber = '' } = outboxDetailsOf(row);
  await sendNewJob(jobNumber);
  // Read the message again by its row ID. If the server has given the job a new number, the message now has this number
  // in its details.
  const [storedRow = row] = await chat.getByTid(row.tableID);
  const updatedTexts = replaceJobNumberInTexts(storedRow);
  // Don't log this change for the next sync (`bypass`), because the outbox sends the whole message itself.
  if (updatedTexts) await chat.save({ tableID: row.tableID, ...updatedTexts }, { bypass: true });
  return { ...storedRow, ...updatedTexts };
}
