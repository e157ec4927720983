import { isChannelDisabled, isSentByOffice, sendWhenPossible } from '#core/mail/automaticMessages';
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

function isDue(row: Rating): boolean {
  const { csendmessage, csendanswers } = questionCodeOf(row);
  const answers = (csendanswers || 'No').toUpperCase().split(',');
  const isWanted = csendmessage.toUpperCase() === 'YES' && answers.includes(row.raanswer.toUpperCase());
  return isWanted && !!row.raanswer && row.ramessagesent !== 'Y';
}

async function messageOf(row: Rating): Promise<MessageWrapper> {
  const { csendtype, csendto, csendcomment, cdesc } = questionCodeOf(row);
  const { ccode, cemail } = current.user;
  const [job] = await removal.getByRp(row.rpidnumber, { fields: ['rnumber'] });
  const comments = [row.racomments, csendcomment].filter(Boolean);
  const lines = [
    `Responded as ${row.raanswer} by: ${ccode}`,
    ...(comments.length ? ['Comments:', ...comments] : []),
    ...(job ? [` For Job: ${job.rnumber}`] : []),
  ];
  return mail.wrapper({
    type: csendtype,
    action: 'Send',
    folder: 'sent',
    from: csendtype === 'Email' ? cemail : ccode,
    to: csendto,
    subject: `${ccode} Rating: ${cdesc}`,
    message: lines.join('\n'),
    rpidnumber: job?.rnumber,
    attachments: '',
  });
}

/** Most reviews are filled in without a network and never opened again, so the outbox has to remember their messages. */
async function send(request: MessageWrapper, mark: () => Promise<unknown>): Promise<void> {
  if (isSentByOffice(request)) {
    if ((await sendWhenPossible(request, mark)) && request.type === 'Email')
      void message.alert('Email Sent Successfully');
    return;
  }
  const result = await mail.init(request);
  if (mail.hasLeftApp(result)) await mark();
  else if (result.error && !isChannelDisabled(request))
    message.popup('A message about your answers was not sent.', 'long');
}

/** A run reads the marks that the one before has left: so nothing goes twice. */
const inTurn = createQueue();

/** Sends what the office has attached to the answers given. What has neither left nor been kept is due again the next time. */
export function sendAllMessages(review: Review): Promise<void> {
  const db = database.getDb();
  return inTurn(async () => {
    await review.waitUntilStored();
    const rows = db === database.getDb() ? await readReviewRows(review.options) : [];
    if (rows.some(shouldDelayMessages)) return;
    for (const row of rows.filter(isDue)) {
      const request = await messageOf(row);
      if (db !== database.getDb()) return;
      await send(request, () => rating.save({ tableID: row.tableID, ramessagesent: 'Y' }, { db }));
    }
  }).catch(rating.err);
}
