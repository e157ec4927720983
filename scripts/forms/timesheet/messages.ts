import { isChannelDisabled } from '#core/mail/automaticMessages';
import { type MessageWrapper, mail } from '#core/mail/mail';
import { message } from '#core/view/dialogs/message';
import { removeTemporaryIds } from '#database/reading/temporaryEntryIds';
import { device } from '#device/device';
import { code } from '#records/codes/code';
import { chat } from '#records/messages/chat';
import { getSetting, isSettingApplicable } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { LineRow } from './lines';
import { composeTimesMessage, type TimesMessage } from './messageText';

async function finishMail({ text, names }: TimesMessage, { removal }: LineRow): Promise<MessageWrapper | undefined> {
  const tag = getSetting('SendEmailOnDiaryEdit').value;
  if (!tag || !isSettingApplicable('SendEmailOnDiaryEdit', removal)) return undefined;
  const { cbranch, cemail, ccode } = current.user;
  const staff = (await code.getByType('Payemp')).filter((one) => one.cnotify.includes(tag) && one.cbranch === cbranch);
  const to = staff.flatMap((one) => one.cemail || []).join(';');
  const subject = `Finish Times for ${names}`;
  const content = {
    subject,
    message: text.replace(/[\n\r]/g, '. '),
    alert: translate('%1 Sent Successfully', subject),
  };
  return to ? { type: 'Email', action: 'Send', folder: 'sent', from: cemail || ccode, to, ...content } : undefined;
}

/**
 * A template may give two customers the same words, or one customer on two days: what went to one number, or about one
 * visit, says nothing of the other.
 */
async function wasSent({ message: val, mobile = '', ddid = '' }: MessageWrapper): Promise<boolean> {
  const same = await chat.get([{ name: 'chmessage', op: 'eq', val }], { fields: ['chfolder', 'chmobile', 'chddid'] });
  const isOther = (entry: string) => !!entry && !!ddid && entry !== ddid;
  return same.some(
    ({ chfolder, chmobile, chddid }) => chfolder !== 'outbox' && chmobile === mobile && !isOther(chddid),
  );
}

/** A text counts as sent only when it has left: until then the user may try again. */
async function deliver(request: MessageWrapper, number: string): Promise<void> {
  // The user's own sheet has lines of all jobs: the message goes into the diary of the line's, not the current one's.
  const ofJob = { ...request, number };
  const result = await (request.type === 'SMS' ? mail.sendSMS(ofJob) : mail.init(ofJob));
  if (mail.hasLeftApp(result)) {
    if (!(await wasSent(request))) await chat.add({ ...request, bypass: true });
    return;
  }
  if (isChannelDisabled(request)) return;
  const text = [
    translate('The times are saved, but the message about them was not sent.'),
    translate(result.error ?? ''),
  ];
  if (await message.askYesNo(text.join('\n').trim(), { title: 'Not Sent', buttons: ['Try again', 'Cancel'] }))
    await deliver(request, number);
}

/** Tells the customer of a saved start, or the office of a saved finish; the same words never go twice. */
export async function sendTimesMessage(edited: readonly LineRow[], isJob: boolean): Promise<void> {
  const composed = composeTimesMessage(edited, isJob);
  if (!composed?.text || !edited[0]) return;
  const { text, mobile, names, isFinish } = composed;
  if (!isFinish && !mobile) return;
  const request = isFinish
    ? await finishMail(composed, edited[0])
    : { type: 'SMS', message: text, mobile, subject: `Start Time for ${names}` };
  if (!request) return;
  const { rpidnumber, ddid } = removeTemporaryIds(edited[0].remcost);
  // Each try is the same message to the office, which may have it without our knowing.
  const ofVisit = { ...request, ddid, guid: device.randomId() };
  if (!(await wasSent(ofVisit))) await deliver(ofVisit, rpidnumber);
}
