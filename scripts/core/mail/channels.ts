import { deleteFeedback } from '#core/review/feedback';
import { message } from '#core/view/dialogs/message';
import { retryAfterTap } from '#core/view/dialogs/retryAfterTap';
import { spinner } from '#core/view/dialogs/spinner';
import { database } from '#database/database';
import type { Chat } from '#database/rows';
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
import { completeDeliveredMessages, sendFromOutbox } from './throughOffice';
import { failedResult, hasLeftApp, type MailResult, type MessageWrapper } from './wrapper';

/** A way to send a message: through the office's system, or with a program of the device. */
type Channel = (request: MessageWrapper) => Promise<MailResult>;

const failedEmail = (reason: string, channelName?: string) =>
  failedResult(`${translate('There was a problem sending Email.')} ${translate(reason, channelName)}`);
const failedText = (reason: string, channelName?: string) =>
  failedResult(`${translate('There was a problem sending the SMS.')} ${translate(reason, channelName)}`);

/** Reads a stored file for an e-mail. Returns undefined if its content is no longer on this device. */
async function readAttachment(id: number | string): Promise<EmailAttachment | undefined> {
  const [row] = await file.getByTid(id);
  if (!row?.fidata) return undefined;
  const extension = row.fiencoding.endsWith('pdf') ? 'pdf' : 'jpg';
  return { name: `${row.fidesc}.${extension}`, type: row.fiencoding, base64: row.fidata };
}

/** Opens the e-mail in the device's own program, where the user sends it. */
const openEmailProgram: Channel = async ({ to, cc, bcc, subject, message: body, isHtml, attachids = [] }) => {
  const files = await Promise.all(attachids.map(readAttachment));
  if (!files.every((attachment) => attachment !== undefined))
    return failedEmail('An attachment is no longer on this device.');
  const open = () => contact.email({ to, cc, bcc, subject, body, isHtml, files });
  await markDocumentsAsSent(attachids);
  const isOpen = await retryAfterTap(subject || files.map(({ name }) => name).join(', '), 'Email', open);
  if (isOpen === undefined) return { status: 'cancelled' };
  return isOpen ? { status: 'handedOver' } : failedEmail('This device has no e-mail program that takes attachments.');
};

/** Opens the text message in the device's own program, where the user sends it. */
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

/** Adds a sent message to the diary of its job, as an entry that the user has just completed. */
async function addToDiary(entry: NewDiaryEntry, rpidnumber: string): Promise<void> {
  const { ccode } = current.user;
  const now = { date: dates.toLong(), dateIso: dates.toIso(), time: dates.toShortTime() };
  const completion = { ...now, completed: 'Y', completedby: ccode, assigned: ccode };
  await diary.add({ ...completion, ...entry, rpidnumber }).catch(diary.err);
}

/**
 * Returns a channel that also adds the message to the diary of its job, once a program of the device has it. If the
 * message names no job, it belongs to the current one. That is read before the program opens, because the user may
 * select another job afterwards.
 */
const withDiaryEntry =
  (channel: Channel, createEntry: (request: MessageWrapper) => NewDiaryEntry): Channel =>
  async (originalRequest) => {
    const db = database.getDb();
    const request = await spinner.showDuring(() => resolveJobNumber(originalRequest));
    const job = jobNumberOfMessage(request);
    const result = await channel(request);
    const isSameUser = db === database.getDb();
    if (hasLeftApp(result) && isSameUser) await addToDiary(createEntry(request), job);
    return result;
  };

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

/**
 * Adds a message that the office has sent to the diary of its job. If it was feedback about the app, the feedback is
 * deleted from this device. Messages between users aren't in the diary.
 */
async function recordSentMessage(row: Chat): Promise<void> {
  if (row.chtype === 'Message') return;
  const recipients = { to: row.chto, cc: row.chcc, bcc: row.chbcc, mobile: row.chmobile };
  const request = { ...recipients, subject: row.chsubject, message: row.chmessage, attachments: row.chattachments };
  const { job = '', feedback } = outboxDetailsOf(row);
  await addToDiary((row.chtype === 'Email' ? createEmailEntry : createTextEntry)(request), job);
  if (feedback) await deleteFeedback(feedback);
}

/** Adds messages to the diary that the office had received when the app was stopped in the middle of sending. */
export const recordDeliveredMessages = (): Promise<void> => completeDeliveredMessages(recordSentMessage);

/** Sends a message from the outbox through the office. Unless `silent`, the user is told when an e-mail is sent. */
export const sendPendingMessage = (
  tableID: number,
  { silent = false, alert = 'Email Sent Successfully' } = {},
): Promise<MailResult> =>
  sendFromOutbox(tableID, silent, (row) => {
    if (!silent && row.chtype === 'Email') void message.alert(alert);
    return recordSentMessage(row);
  });

/**
 * Sends a message through the office at once. If that fails, the message doesn't stay in the outbox, because the page
 * from which it was sent still has it.
 */
export const sendMessage: Channel = async (request) => {
  const db = database.getDb();
  const tableID = await addToOutbox(request);
  const result = await spinner.showDuring(() => sendPendingMessage(tableID, { alert: request.alert }));
  if (!hasLeftApp(result)) await removeFromOutbox(tableID, db).catch(chat.err);
  return result;
};

/** Sends an e-mail in the way that the office has set up: through its own system "Brantlow", or from the device. */
export const sendEmail: Channel = async (request) => {
  const channelName = message.SMTPType();
  if (channelName === 'Brantlow') return sendMessage(request);
  if (channelName === 'Device') return sendEmailFromDevice(request);
  if (channelName === 'Disabled') return failedEmail('The Email Interface is disabled.');
  return failedEmail('The Email Interface "%1" not supported.', channelName);
};

/** Sends a text message in the way that the office has set up: through its service "Quillcast", or from the device. */
export const sendText: Channel = async (request) => {
  const channelName = message.SMSType();
  if (channelName === 'Quillcast') return sendMessage(request);
  if (channelName === 'Device') return sendTextFromDevice(request);
  if (channelName === 'Disabled') return failedText('The SMS Interface is disabled.');
  return failedText('The SMSInterface "%1" not supported.', channelName);
};
