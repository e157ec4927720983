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
import { closeDeliveredMessages, sendFromOutbox } from './throughOffice';
import { failedResult, hasLeftApp, type MailResult, type MessageWrapper } from './wrapper';

type Channel = (request: MessageWrapper) => Promise<MailResult>;

const emailProblem = (why: string, name?: string) =>
  failedResult(`${translate('There was a problem sending Email.')} ${translate(why, name)}`);
const smsProblem = (why: string, name?: string) =>
  failedResult(`${translate('There was a problem sending the SMS.')} ${translate(why, name)}`);

async function enclosure(id: number | string): Promise<EmailAttachment | undefined> {
  const [row] = await file.getByTid(id);
  if (!row?.fidata) return undefined;
  const extension = row.fiencoding.endsWith('pdf') ? 'pdf' : 'jpg';
  return { name: `${row.fidesc}.${extension}`, type: row.fiencoding, base64: row.fidata };
}

const throughComposer: Channel = async ({ to, cc, bcc, subject, message: body, isHtml, attachids = [] }) => {
  const files = await Promise.all(attachids.map(enclosure));
  if (!files.every((one) => one !== undefined)) return emailProblem('An attachment is no longer on this device.');
  const open = () => contact.email({ to, cc, bcc, subject, body, isHtml, files });
  await markDocumentsAsSent(attachids);
  const isOpen = await retryAfterTap(subject || files.map(({ name }) => name).join(', '), 'Email', open);
  if (isOpen === undefined) return { status: 'cancelled' };
  return isOpen ? { status: 'handedOver' } : emailProblem('This device has no e-mail program that takes attachments.');
};

function throughPhone({ mobile = '', message: text = '' }: MessageWrapper): MailResult {
  try {
    contact.text(mobile, text);
    return { status: 'handedOver' };
  } catch (error) {
    const problem = `${translate('Message Failed:')}${(error as Error).message}`;
    void message.alert(problem);
    return failedResult(problem);
  }
}

/** What has left goes into the diary of its job. */
async function record(entry: NewDiaryEntry, rpidnumber: string): Promise<void> {
  const { ccode } = current.user;
  const when = { date: dates.toLong(), dateIso: dates.toIso(), time: dates.toShortTime() };
  const done = { ...when, completed: 'Y', completedby: ccode, assigned: ccode };
  await diary.add({ ...done, ...entry, rpidnumber }).catch(diary.err);
}

/** By a program of the device; without a job, the message belongs to the one that was current when it was asked for. */
const recorded =
  (channel: Channel, entryOf: (request: MessageWrapper) => NewDiaryEntry): Channel =>
  async (asked) => {
    const db = database.getDb();
    const request = await spinner.showDuring(() => resolveJobNumber(asked));
    const job = jobNumberOfMessage(request);
    const result = await channel(request);
    if (hasLeftApp(result) && db === database.getDb()) await record(entryOf(request), job);
    return result;
  };

const emailEntry = ({ subject, to = '', cc = '', bcc = '', attachments = '', message = '' }: MessageWrapper) => ({
  type: 'Email',
  desc: subject,
  debrief: [`To: ${to}`, `CC: ${cc}`, `BCC: ${bcc}`, `Attachments: ${attachments}`, message].join('\n'),
});

const textEntry = ({ mobile = '', message }: MessageWrapper) => ({
  type: 'SMS',
  desc: `SMS to ${mobile}`,
  debrief: message,
});

const [byProgram, byPhone] = [
  recorded(throughComposer, emailEntry),
  recorded(async (request) => throughPhone(request), textEntry),
];

async function recordSent(row: Chat): Promise<void> {
  if (row.chtype === 'Message') return;
  const people = { to: row.chto, cc: row.chcc, bcc: row.chbcc, mobile: row.chmobile };
  const request = { ...people, subject: row.chsubject, message: row.chmessage, attachments: row.chattachments };
  const { job = '', feedback } = outboxDetailsOf(row);
  await record((row.chtype === 'Email' ? emailEntry : textEntry)(request), job);
  if (feedback) await deleteFeedback(feedback);
}

/** Records what the office had taken when the app was stopped. */
export const recordDeliveredMessages = (): Promise<void> => closeDeliveredMessages(recordSent);

/** Sends a message that waits in the outbox. */
export const sendPendingMessage = (
  tableID: number,
  { silent = false, alert = 'Email Sent Successfully' } = {},
): Promise<MailResult> =>
  sendFromOutbox(tableID, silent, (row) => {
    if (!silent && row.chtype === 'Email') void message.alert(alert);
    return recordSent(row);
  });

/** Hands a message to the office at once. When that fails, who sends it still has it. */
export const sendMessage: Channel = async (request) => {
  const db = database.getDb();
  const tableID = await addToOutbox(request);
  const result = await spinner.showDuring(() => sendPendingMessage(tableID, { alert: request.alert }));
  if (!hasLeftApp(result)) await removeFromOutbox(tableID, db).catch(chat.err);
  return result;
};

export const sendEmail: Channel = async (request) => {
  const name = message.SMTPType();
  if (name === 'Brantlow') return sendMessage(request);
  if (name === 'Device') return byProgram(request);
  if (name === 'Disabled') return emailProblem('The Email Interface is disabled.');
  return emailProblem('The Email Interface "%1" not supported.', name);
};

export const sendText: Channel = async (request) => {
  const name = message.SMSType();
  if (name === 'Quillcast') return sendMessage(request);
  if (name === 'Device') return byPhone(request);
  if (name === 'Disabled') return smsProblem('The SMS Interface is disabled.');
  return smsProblem('The SMSInterface "%1" not supported.', name);
};
