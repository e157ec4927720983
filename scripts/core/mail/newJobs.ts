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

async function sendNewJob(jobNumber: string): Promise<void> {
  if (!(await removal.isNeverSent(jobNumber))) return;
  const db = database.getDb();
  await sync.sendPendingChanges({ silent: true, userDriven: true, rp: jobNumber });
  if (db !== database.getDb()) throw new Error('Its user has signed out.');
}

/**
 * Only replaces the number where the app itself has written it, such as "900001 - Quotation", "Ref: 900001" or "For
 * Job: 900001". In a sentence of the user, the same digits may be a telephone number.
 */
function createNumberReplacer(oldNumber: string, newNumber: string): (text?: string) => string | undefined {
  const escapedNumber = oldNumber.replace(/\W/g, '\\$&');
  const oldNumberInText = new RegExp(`(^|,|Ref: |For Job: )${escapedNumber}(?!\\w)`, 'gm');
  return (text) => text?.replace(oldNumberInText, (_, textBefore) => textBefore + newNumber);
}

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

/** Returns undefined if the number hasn't changed since the message was written. */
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

export async function resolveStoredJobNumber(row: StoredMessage): Promise<StoredMessage> {
  const { job: jobNumber = '' } = outboxDetailsOf(row);
  await sendNewJob(jobNumber);
  // Read the message again. If the server has given the job a new number, the details of the message have it now.
  const [storedRow = row] = await chat.getByTid(row.tableID);
  const updatedTexts = replaceJobNumberInTexts(storedRow);
  if (updatedTexts) await chat.save({ tableID: row.tableID, ...updatedTexts }, { bypass: true });
  return { ...storedRow, ...updatedTexts };
}
