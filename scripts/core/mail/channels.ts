import { withFreshTap } from '#core/view/layers/freshTap';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import type { Chat } from '#database/rows';
import { contact, type Enclosure } from '#device/apps/contact';
import { type DiaryAction, diary } from '#records/diary/diary';
import { file } from '#records/files/file';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { jobOf, slipOf } from './outbox';
import { closeArrived, fromOutbox, throughOffice } from './throughOffice';
import { unfinished } from './unfinished';
import { failed, hasLeft, type MailResult, type MessageWrapper } from './wrapper';

type Channel = (request: MessageWrapper) => Promise<MailResult>;

const emailProblem = (why: string, name?: string) =>
  failed(`${translate('There was a problem sending Email.')} ${translate(why, name)}`);
const smsProblem = (why: string, name?: string) =>
  failed(`${translate('There was a problem sending the SMS.')} ${translate(why, name)}`);

async function enclosure(id: number | string): Promise<Enclosure | undefined> {
  const [row] = await file.getByTid(id);
  if (!row?.fidata) return undefined;
  const extension = row.fiencoding.endsWith('pdf') ? 'pdf' : 'jpg';
  return { name: `${row.fidesc}.${extension}`, type: row.fiencoding, base64: row.fidata };
}

const throughComposer: Channel = async ({ to, cc, bcc, subject, message: body, isHtml, attachids = [] }) => {
  const files = await Promise.all(attachids.map(enclosure));
  if (!files.every((one) => one !== undefined)) return emailProblem('An attachment is no longer on this device.');
  const open = () => contact.email({ to, cc, bcc, subject, body, isHtml, files });
  const isOpen = await withFreshTap(subject || files.map(({ name }) => name).join(', '), 'Email', open);
  if (isOpen === undefined) return { status: 'cancelled' };
  return isOpen ? { status: 'handedOver' } : emailProblem('This device has no e-mail program that takes attachments.');
};

const email: Channel = async (request) => {
  const name = message.SMTPType();
  if (name === 'Device') return throughComposer(request);
  if (name === 'Disabled') return emailProblem('The Email Interface is disabled.');
  if (name !== 'Brantlow') return emailProblem('The Email Interface "%1" not supported.', name);
  const result = await throughOffice(request);
  if (result.status === 'sent') void message.alert(request.alert || 'Email Sent Successfully');
  return result;
};

function throughPhone({ mobile = '', message: text = '' }: MessageWrapper): MailResult {
  try {
    contact.text(mobile, text);
    return { status: 'handedOver' };
  } catch (error) {
    const problem = `${translate('Message Failed:')}${(error as Error).message}`;
    void message.alert(problem);
    return failed(problem);
  }
}

const sms: Channel = async (request) => {
  const name = message.SMSType();
  if (name === 'Quillcast') return throughOffice(request);
  if (name === 'Device') return throughPhone(request);
  if (name === 'Disabled') return smsProblem('The SMS Interface is disabled.');
  return smsProblem('The SMSInterface "%1" not supported.', name);
};

function doneNow(): DiaryAction {
  const { ccode } = current.user;
  const when = { date: dates.toLong(), dateIso: dates.toIso(), time: dates.toShortTime() };
  return { ...when, completed: 'Y', completedby: ccode, assigned: ccode };
}

/** What has left goes into the diary of its job, else of the one that was current when it was asked for. */
const recorded =
  (channel: Channel, entryOf: (request: MessageWrapper) => DiaryAction): Channel =>
  async (request) => {
    const db = database.getDb();
    const entry = { ...doneNow(), ...entryOf(request), rpidnumber: jobOf(request) };
    const result = await channel(request);
    if (hasLeft(result) && db === database.getDb()) await diary.add(entry).catch(diary.err);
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

export const sendEmail = recorded(email, emailEntry);
export const sendText = recorded(sms, textEntry);
export const sendMessage: Channel = throughOffice;

async function recordLate(row: Chat): Promise<void> {
  unfinished.delete(slipOf(row).draft);
  if (row.chtype === 'Message') return;
  const people = { to: row.chto, cc: row.chcc, bcc: row.chbcc, mobile: row.chmobile };
  const request = { ...people, subject: row.chsubject, message: row.chmessage, attachments: row.chattachments };
  const entry = row.chtype === 'Email' ? emailEntry(request) : textEntry(request);
  await diary.add({ ...doneNow(), ...entry, rpidnumber: slipOf(row).job }).catch(diary.err);
}

/** Sends a message that waits in the outbox. */
export const sendWaiting = (tableID: number, { silent = false } = {}): Promise<MailResult> =>
  fromOutbox(tableID, silent, recordLate);

/** Records what the office had taken when the app was stopped. */
export const recordArrived = (): Promise<void> => closeArrived(recordLate);
