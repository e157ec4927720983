/*
 * Sends e-mails and text messages over the channel that the settings name, either through the
 * outbox and the server or by handing them to a program on the device. `sendEmail` and `sendText`
 * pick the path at each call. The device path wraps its sender in `withDiaryEntry`, while the
 * server path stores the message first and lets `sendFromOutbox` work on the row with
 * `recordSentMessage` as its callback. Both paths meet in `addToDiary`. Code that waits remembers
 * the database from before, because another user may be signed in afterwards.
 */
import { deleteFeedback } from '#core/review/feedback';
import { message } from '#core/view/dialogs/message';
import { retryAfterTap } from '#core/view/dialogs/retryAfterTap';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import type { StoredMessage } from '#database/rows';
import { contact, type EmailAttachment } from '#device/apps/contact';
import { diary, type NewDiaryEntry } from '#records/diary/diary';
import { markDocumentsAsSent } from '#records/files/documentFingerprints';
import { file } from '#records/files/file';
import { chat } from '#records/messages/chat';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { resolveJobNumber } from './newJobs';
import { addToOutbox, jobNumberOfMessage, outboxDetailsOf, removeFromOutbox } from './outbox';
import { completeDeliveredMessages, sendFromOutbox } from './throughServer';
import { failedResult, hasLeftApp, type MailResult, type MessageWrapper } from './wrapper';

type MessageSender = (request: MessageWrapper) => Promise<MailResult>;

const failedEmail = (reason: string, channelName?: string) =>
  failedResult(`${translate('There was a problem sending Email.')} ${translate(reason, channelName)}`);
const failedSms = (reason: string, channelName?: string) =>
  failedResult(`${translate('There was a problem sending the SMS.')} ${translate(reason, channelName)}`);

/**
 * Gives undefined if the file has no row or no data, which makes `openEmailProgram` refuse the
 * whole e-mail. A description "Offer" with the type "application/pdf" becomes "Offer.pdf", and a
 * type that doesn't end in "pdf" gets the extension "jpg".
 */
async function readAttachment(id: number | string): Promise<EmailAttachment | undefined> {
  const [row] = await file.getByTid(id);
  if (!row?.fidata) return undefined;
  const { fidesc: description, fiencoding: type, fidata: base64 } = row;
  const extension = type.endsWith('pdf') ? 'pdf' : 'jpg';
  return { name: `${description}.${extension}`, type, base64 };
}

const openEmailProgram: MessageSender = async ({
  to,
  cc,
  bcc,
  subject,
  message: body,
  isHtml,
  attachids: fileIds = [],
}) => {
  // The files are read before anything is marked as sent, so a missing attachment ends the attempt
  // without side effects.
  const files = await Promise.all(fileIds.map(readAttachment));
  if (!files.every((attachment) => attachment !== undefined))
    return failedEmail('An attachment is no longer on this device.');
  const open = () => contact.email({ to, cc, bcc, subject, body, isHtml, files });
  // Mark the documents before they leave the app, so that the app doesn't replace them any more.
  await markDocumentsAsSent(fileIds);
  // An empty subject is replaced by the file names, such as "Offer.pdf, Plan.jpg". The answer has
  // three cases: undefined means cancelled, false means that no suitable program opened, and true
  // means handed over.
  const isOpen = await retryAfterTap(subject || files.map(({ name }) => name).join(', '), 'Email', open);
  if (isOpen === undefined) return { status: 'cancelled' };
  return isOpen ? { status: 'handedOver' } : failedEmail('This device has no e-mail program that takes attachments.');
};

/**
 * "handedOver" only says that `contact.text` didn't throw, not that the text was sent. On an
 * exception, the same sentence is shown and returned as the error, without waiting for the alert
 * to be closed.
 */
function openTextProgram({ mobile = '', message: text = '' }: MessageWrapper): MailResult {
  try {
    contact.text(mobile, text);
    return { status: 'handedOver' };
  } catch (error) {
    const failure = `${translate('Message Failed:')}${(error as Error).message}`;
    void message.alert(failure);
    return failedResult(failure);
  }
}

async function addToDiary(entry: NewDiaryEntry, rpidnumber: string): Promise<void> {
  const { ccode } = current.user;
  const now = { date: dates.toLong(), dateIso: dates.toIso(), time: dates.toShortTime() };
  const completion = { ...now, completed: 'Y', completedby: ccode, assigned: ccode };
  // The order of the spreads matters: the entry may override the completion fields, but the job
  // number comes last and wins. A failure goes to `diary.err`, because the message has already
  // left by then.
  await diary.add({ ...completion, ...entry, rpidnumber }).catch(diary.err);
}

/**
 * Wraps a sender so that a message which left the app is listed in the diary of its job. A
 * cancelled or failed attempt adds no entry, and the sender's result is returned unchanged.
 */
const withDiaryEntry =
  (send: MessageSender, createEntry: (request: MessageWrapper) => NewDiaryEntry): MessageSender =>
  async (originalRequest) => {
    const db = database.getDb();
    const request = await spinner.showDuring(() => resolveJobNumber(originalRequest));
    // Read the current job before sending, because the user may select another one while they write the message.
    const jobNumber = jobNumberOfMessage(request);
    const result = await send(request);
    // Sending can take as long as the user spends in the other program. If the database is a
    // different one by then, the entry would land in the wrong one, so it is skipped.
    const isSameUser = db === database.getDb();
    if (hasLeftApp(result) && isSameUser) await addToDiary(createEntry(request), jobNumber);
    return result;
  };

/**
 * The defaults keep the word "undefined" out of the text: without a `cc`, the line is just "CC: ".
 */
const createEmailEntry = ({ subject, to = '', cc = '', bcc = '', attachments = '', message = '' }: MessageWrapper) => ({
  type: 'Email',
  desc: subject,
  debrief: [`To: ${to}`, `CC: ${cc}`, `BCC: ${bcc}`, `Attachments: ${attachments}`, message].join('\n'),
});

const createTextEntry = ({ mobile = '', message }: MessageWrapper) => ({
  type: 'SMS',
  desc: `SMS to ${mobile}`,
  debrief: message,
});

const sendEmailFromDevice = withDiaryEntry(openEmailProgram, createEmailEntry);
const sendTextFromDevice = withDiaryEntry(async (request) => openTextProgram(request), createTextEntry);

/** Messages between users ("Message") aren't in the diary. */
async function recordSentMessage(row: StoredMessage): Promise<void> {
  const { chtype: type } = row;
  if (type === 'Message') return;
  const recipients = { to: row.chto, cc: row.chcc, bcc: row.chbcc, mobile: row.chmobile };
  const request = { ...recipients, subject: row.chsubject, message: row.chmessage, attachments: row.chattachments };
  // The job number comes from the stored details and not from the current job, because this can
  // run after a restart, when another job is selected.
  const { job: jobNumber = '', feedback: feedbackReportId } = outboxDetailsOf(row);
  const diaryEntry = type === 'Email' ? createEmailEntry(request) : createTextEntry(request);
  await addToDiary(diaryEntry, jobNumber);
  if (feedbackReportId) await deleteFeedback(feedbackReportId);
}

/** Adds the missing diary entries for messages that the server received just before the app ended. */
export const recordDeliveredMessages = (): Promise<void> => completeDeliveredMessages(recordSentMessage);

/**
 * The callback runs `recordSentMessage` for the row, so the diary entry doesn't depend on
 * `silent`, which only suppresses the alert here. An `alert` of undefined, as `sendMessage` passes
 * it for a request without one, falls back to the default text.
 */
export const sendPendingMessage = (
  tableID: number,
  { silent = false, alert = 'Email Sent Successfully' } = {},
): Promise<MailResult> =>
  sendFromOutbox(tableID, silent, (row) => {
    if (!silent && row.chtype === 'Email') void message.alert(alert);
    return recordSentMessage(row);
  });

/** If sending fails, the message leaves the outbox, because the page from which the user has sent it still shows it. */
export const sendMessage: MessageSender = async (request) => {
  // Remembered before the first wait, so that a failed message is removed from the database in
  // which it was stored, even if another user has signed in since.
  const db = database.getDb();
  const tableID = await addToOutbox(request);
  const result = await spinner.showDuring(() => sendPendingMessage(tableID, { alert: request.alert }));
  if (!hasLeftApp(result)) await removeFromOutbox(tableID, db).catch(chat.err);
  return result;
};

/**
 * Only "Device" goes through the wrapper with the diary entry, because the server path writes its
 * own. A disabled or unknown channel gives a failed result and stores nothing.
 */
export const sendEmail: MessageSender = async (request) => {
  const channelName = message.SMTPType();
  if (channelName === 'Brantlow') return sendMessage(request);
  if (channelName === 'Device') return sendEmailFromDevice(request);
  if (channelName === 'Disabled') return failedEmail('The Email Interface is disabled.');
  return failedEmail('The Email Interface "%1" not supported.', channelName);
};

/**
 * Follows the same pattern as `sendEmail`, but with the separate setting for SMS, so one channel
 * can be disabled while the other works.
 */
export const sendText: MessageSender = async (request) => {
  const channelName = message.SMSType();
  if (channelName === 'Quillcast') return sendMessage(request);
  if (channelName === 'Device') return sendTextFromDevice(request);
  if (channelName === 'Disabled') return failedSms('The SMS Interface is disabled.');
  return failedSms('The SMSInterface "%1" not supported.', channelName);
};
