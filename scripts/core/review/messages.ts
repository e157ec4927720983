import { type MessageWrapper, mail } from '#core/mail/mail';
import { message } from '#core/view/layers/message';
import { database } from '#database/database';
import type { Rating } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { rating } from '#records/reviews/rating';
import { current } from '#session/current';
import { turns } from '#values/turns';
import { codeOf } from './question';
import type { Review } from './review';
import { readRows } from './reviewRows';
import { holdsMessages } from './unanswered';

function isDue(row: Rating): boolean {
  const { csendmessage, csendanswers } = codeOf(row);
  const answers = (csendanswers || 'No').toUpperCase().split(',');
  const isWanted = csendmessage.toUpperCase() === 'YES' && answers.includes(row.raanswer.toUpperCase());
  return isWanted && !!row.raanswer && row.ramessagesent !== 'Y';
}

async function messageOf(row: Rating): Promise<MessageWrapper> {
  const { csendtype, csendto, csendcomment, cdesc } = codeOf(row);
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

/** A run reads the marks that the one before has left: so nothing goes twice. */
const inTurn = turns();

/** Sends what the office has attached to the answers given. What was not taken is due again the next time. */
export function sendAllMessages(review: Review): Promise<void> {
  const db = database.getDb();
  return inTurn(async () => {
    await review.settled();
    const rows = db === database.getDb() ? await readRows(review.of) : [];
    if (rows.some(holdsMessages)) return;
    for (const row of rows.filter(isDue)) {
      if (db !== database.getDb()) return;
      const result = await mail.init(await messageOf(row));
      if (mail.hasLeft(result)) await rating.save({ tableID: row.tableID, ramessagesent: 'Y' }, { db });
      else if (result.error) message.popup('A message about your answers was not sent.', 'long');
    }
  }).catch(rating.err);
}
