import { isChannelDisabled, isSentByServer, sendMessageWhenPossible } from '#core/mail/automaticMessages';
import { type MessageWrapper, mail } from '#core/mail/mail';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { StoredAnswer } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { readReviewRows } from '#records/reviews/reviewRows';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { questionCodeOf } from './question';
import type { Review } from './review';
import { shouldDelayMessages } from './unanswered';

function needsMessage(row: StoredAnswer): boolean {
  const { csendmessage: sendsMessages, csendanswers: answerList } = questionCodeOf(row);
  const { raanswer: answer } = row;
  const answersWithMessage = (answerList || 'No').toUpperCase().split(',');
  const causesMessage = sendsMessages.toUpperCase() === 'YES' && answersWithMessage.includes(answer.toUpperCase());
  const isSent = row.ramessagesent === 'Y';
  return causesMessage && !!answer && !isSent;
}

async function createMessage(row: StoredAnswer): Promise<MessageWrapper> {
  const { csendtype: type, csendto: recipient, csendcomment: officeComment, cdesc: question } = questionCodeOf(row);
  const { rpidnumber: jobOrDay, raanswer: answer, racomments: userComment } = row;
  const { ccode: userCode, cemail: userEmail } = current.user;
  const [job] = await removal.getByRp(jobOrDay, { fields: ['rnumber'] });
  const comments = [userComment, officeComment].filter(Boolean);
  const lines = [
    `Responded as ${answer} by: ${userCode}`,
    ...(comments.length ? ['Comments:', ...comments] : []),
    ...(job ? [` For Job: ${job.rnumber}`] : []),
  ];
  return mail.wrapper({
    type,
    action: 'Send',
    folder: 'sent',
    from: type === 'Email' ? userEmail : userCode,
    to: recipient,
    subject: `${userCode} Rating: ${question}`,
    message: lines.join('\n'),
    rpidnumber: job?.rnumber,
    attachments: '',
  });
}

/**
 * The server sends messages between users. For e-mails and text messages, a setting says whether the server sends them,
 * or the user with an app of the device. `markAsSent` is also called if the message is stored in the outbox, from which
 * the app sends it later by itself.
 */
async function sendAnswerMessage(request: MessageWrapper, markAsSent: () => Promise<unknown>): Promise<void> {
  if (isSentByServer(request)) {
    const isSent = await sendMessageWhenPossible(request, markAsSent);
    if (isSent && request.type === 'Email') void message.alert('Email Sent Successfully');
    return;
  }
  // Because the action of the message is "Send", `init` sends it at once, with an app of the device.
  const result = await mail.init(request);
  if (mail.hasLeftApp(result)) await markAsSent();
  else if (result.error && !isChannelDisabled(request))
    message.popup('A message about your answers was not sent.', 'long');
}

/** One review after the other, so that no message is sent twice. */
const enqueueMessages = createQueue();

/**
 * For example, the office gets a message if the crew has answered "No" to a safety question. If a message can neither
 * be sent nor stored, the next call retries it.
 */
export function sendAllMessages(review: Review): Promise<void> {
  const db = database.getDb();
  // Each user has their own database.
  const hasUserChanged = () => db !== database.getDb();
  return enqueueMessages(async () => {
    await review.waitUntilStored();
    const rows = hasUserChanged() ? [] : await readReviewRows(review.options);
    if (rows.some(shouldDelayMessages)) return;
    for (const row of rows.filter(needsMessage)) {
      const request = await createMessage(row);
      if (hasUserChanged()) return;
      const markAsSent = () => rating.save({ tableID: row.tableID, ramessagesent: 'Y' }, { db });
      await sendAnswerMessage(request, markAsSent);
    }
  }).catch(rating.err);
}
