import { isChannelDisabled, isSentByServer, sendMessageWhenPossible } from '#core/mail/automaticMessages';
import { type MessageWrapper, mail } from '#core/mail/mail';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import type { Rating } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { readReviewRows } from '#records/reviews/reviewRows';
import { current } from '#session/current';
import { createQueue } from '#values/queue';
import { questionCodeOf } from './question';
import type { Review } from './review';
import { shouldDelayMessages } from './unanswered';

/** Whether the office wants a message about this answer, for example if it is "No", and the message wasn't sent yet. */
function needsMessage(row: Rating): boolean {
  const { csendmessage, csendanswers } = questionCodeOf(row);
  const answersWithMessage = (csendanswers || 'No').toUpperCase().split(',');
  const isWanted = csendmessage.toUpperCase() === 'YES' && answersWithMessage.includes(row.raanswer.toUpperCase());
  return isWanted && !!row.raanswer && row.ramessagesent !== 'Y';
}

/** Writes the message about an answer. The office has set its recipient and whether it is an e-mail. */
async function createMessage(row: Rating): Promise<MessageWrapper> {
  const { csendtype: type, csendto: recipient, csendcomment: officeComment, cdesc: question } = questionCodeOf(row);
  const { ccode: userCode, cemail: userEmail } = current.user;
  const [job] = await removal.getByRp(row.rpidnumber, { fields: ['rnumber'] });
  const comments = [row.racomments, officeComment].filter(Boolean);
  const lines = [
    `Responded as ${row.raanswer} by: ${userCode}`,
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
 * Sends a message. Calls `markAsSent` as soon as the message is sent or in the outbox. From there, the app sends it
 * later by itself, because most reviews are never opened again.
 */
async function send(request: MessageWrapper, markAsSent: () => Promise<unknown>): Promise<void> {
  if (isSentByServer(request)) {
    if ((await sendMessageWhenPossible(request, markAsSent)) && request.type === 'Email')
      void message.alert('Email Sent Successfully');
    return;
  }
  const result = await mail.init(request);
  if (mail.hasLeftApp(result)) await markAsSent();
  else if (result.error && !isChannelDisabled(request))
    message.popup('A message about your answers was not sent.', 'long');
}

/** Sends the messages of one review after the other, so that no message is sent twice. */
const enqueueMessages = createQueue();

/**
 * Sends the messages that the office wants for some answers of a review. Waits for this until the other questions are
 * answered, too. A message that could neither be sent nor stored is tried again with the next call.
 */
export function sendAllMessages(review: Review): Promise<void> {
  const db = database.getDb();
  const hasUserChanged = () => db !== database.getDb();
  return enqueueMessages(async () => {
    await review.waitUntilStored();
    const rows = hasUserChanged() ? [] : await readReviewRows(review.options);
    if (rows.some(shouldDelayMessages)) return;
    for (const row of rows.filter(needsMessage)) {
      const request = await createMessage(row);
      if (hasUserChanged()) return;
      await send(request, () => rating.save({ tableID: row.tableID, ramessagesent: 'Y' }, { db }));
    }
  }).catch(rating.err);
}
