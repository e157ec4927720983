import { isChannelDisabled } from '#core/mail/automaticMessages';
import { type MessageWrapper, mail } from '#core/mail/mail';
import { message } from '#core/view/dialogs/message';
import { removeTemporaryIds } from '#database/reading/temporaryDiaryIds';
import { device } from '#device/device';
import { code } from '#records/codes/code';
import { chat } from '#records/messages/chat';
import { getSetting, isSettingApplicable } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { ResourceRow } from './lines';
import { composeTimesMessage, type TimesMessage } from './messageText';

/**
 * The setting contains the name of a notification. The e-mail goes to the staff of the user's branch who get this
 * notification.
 */
async function createFinishMail(
  { text, names }: TimesMessage,
  { removal: job }: ResourceRow,
): Promise<MessageWrapper | undefined> {
  const notification = getSetting('SendEmailOnDiaryEdit').value;
  if (!notification || !isSettingApplicable('SendEmailOnDiaryEdit', job)) return undefined;
  const { cbranch: userBranch, cemail: userAddress, ccode: userCode } = current.user;
  const staff = await code.getByType('Payemp');
  const recipients = staff.filter(
    ({ cnotify: notifications, cbranch: branch }) => notifications.includes(notification) && branch === userBranch,
  );
  const to = recipients.flatMap(({ cemail: address }) => address || []).join(';');
  const subject = `Finish Times for ${names}`;
  const content = {
    subject,
    message: text.replace(/[\n\r]/g, '. '),
    alert: translate('%1 Sent Successfully', subject),
  };
  const from = userAddress || userCode;
  return to ? { type: 'Email', action: 'Send', folder: 'sent', from, to, ...content } : undefined;
}

/**
 * A template may produce the same text for two customers, or for one customer on two days. So the phone number and the
 * diary entry have to match, too. If the entry of one of the messages is unknown, it matches any other.
 */
async function wasSent({ message: text, mobile = '', ddid: entryId = '' }: MessageWrapper): Promise<boolean> {
  const messagesWithSameText = await chat.get([{ name: 'chmessage', op: 'eq', val: text }], {
    fields: ['chfolder', 'chmobile', 'chddid'],
  });
  const isOfOtherEntry = (otherId: string) => !!otherId && !!entryId && otherId !== entryId;
  return messagesWithSameText.some(({ chfolder: folder, chmobile: sentToNumber, chddid: sentForEntry }) => {
    const isPending = folder === 'outbox';
    return !isPending && sentToNumber === mobile && !isOfOtherEntry(sentForEntry);
  });
}

/** The job number is a parameter, because the timesheet can show other jobs than the current one. */
async function sendWithRetry(request: MessageWrapper, jobNumber: string): Promise<void> {
  const requestForJob = { ...request, number: jobNumber };
  // `init` sends an e-mail.
  const result = await (request.type === 'SMS' ? mail.sendSMS(requestForJob) : mail.init(requestForJob));
  if (mail.hasLeftApp(result)) {
    // The message was sent, so it is only stored.
    if (!(await wasSent(request))) await chat.add({ ...request, bypass: true });
    return;
  }
  if (isChannelDisabled(request)) return;
  const text = [
    translate('The times are saved, but the message about them was not sent.'),
    translate(result.error ?? ''),
  ];
  if (await message.askYesNo(text.join('\n').trim(), { title: 'Not Sent', buttons: ['Try again', 'Cancel'] }))
    await sendWithRetry(request, jobNumber);
}

/**
 * Tells the customer about a start, or the office about a finish, if the settings ask for this message. The same
 * message is never sent twice.
 */
export async function sendTimesMessage(savedRows: readonly ResourceRow[], isForJob: boolean): Promise<void> {
  const timesMessage = composeTimesMessage(savedRows, isForJob);
  if (!timesMessage?.text || !savedRows[0]) return;
  const { text, mobile, names, isFinish } = timesMessage;
  if (!isFinish && !mobile) return;
  const request = isFinish
    ? await createFinishMail(timesMessage, savedRows[0])
    : { type: 'SMS', message: text, mobile, subject: `Start Time for ${names}` };
  if (!request) return;
  const { rpidnumber: jobNumber, ddid: entryId } = removeTemporaryIds(savedRows[0].remcost);
  // A retry sends the same ID, so that the server recognises a message that it has already received.
  const requestForEntry = { ...request, ddid: entryId, guid: device.randomId() };
  if (!(await wasSent(requestForEntry))) await sendWithRetry(requestForEntry, jobNumber);
}
