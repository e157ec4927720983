import { navigate } from '#core/navigation/navigate';
import { syncAndShowError } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import type { Removal } from '#database/rows';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { AppEvents } from '#session/events';
import { validateJobNumber } from './addJob';
import { nextTemporaryNumber, saveLastTemporaryNumber } from './newJob';

/**
 * Tells the user that the office has refused a new job, usually because another job has the same number, and offers to
 * give it another one. All rows of the job get the new number, and the job is sent again.
 */
export async function offerNewJobNumber({ job, reason }: AppEvents['jobRefused']): Promise<void> {
  // The user may have changed the number since.
  if (!(await removal.isNeverSent(job))) return;
  const text = 'The office did not take the new job %1.\n\n%2\n\nDo you want to give it another number?';
  const buttons = ['Another Number', 'Later'];
  if (!(await message.askYesNo(text, { title: 'Job Not Sent', params: [job, reason], buttons }))) return;
  const proposedNumber = nextTemporaryNumber(await removal.getNewJobs());
  const answer = await dynamicModal.open<Removal>({
    title: 'Job Number',
    item: { rnumber: proposedNumber },
    values: [
      { text: 'Number', value: 'rnumber', desc: 'Job Number', validate: { req: true, func: validateJobNumber } },
    ],
  });
  const number = answer?.row.rnumber?.trim();
  if (!number) return;
  if (number === proposedNumber) saveLastTemporaryNumber(number);
  // Leave the pages of the job first. They would still use the old number, which belongs to another customer's job.
  const isCurrent = current.removal.rnumber === job;
  if (isCurrent) await navigate.toPage('jobs.html');
  await sync.changeJobNumber(job, number);
  if (isCurrent) await setCurrentRemoval(number);
  await syncAndShowError({ userDriven: true, rp: number });
}
