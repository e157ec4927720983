import { navigate } from '#core/navigation/navigate';
import { syncAndShowError } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import { dynamicModal } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import type { Job } from '#database/rows';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import type { AppEvents } from '#session/events';
import { validateJobNumber } from './addJob';
import { nextTemporaryNumber, saveLastTemporaryNumber } from './newJob';

/** The server has refused the new job, usually because another job has the same number. */
export async function offerNewJobNumber({ job: refusedNumber, reason }: AppEvents['jobRefused']): Promise<void> {
  // The user may have changed the number in the meantime.
  if (!(await removal.isNeverSent(refusedNumber))) return;
  const text = 'The office did not take the new job %1.\n\n%2\n\nDo you want to give it another number?';
  const buttons = ['Another Number', 'Later'];
  if (!(await message.askYesNo(text, { title: 'Job Not Sent', params: [refusedNumber, reason], buttons }))) return;
  const proposedNumber = nextTemporaryNumber(await removal.getNewJobs());
  const answer = await dynamicModal.open<Job>({
    title: 'Job Number',
    item: { rnumber: proposedNumber },
    values: [
      { text: 'Number', value: 'rnumber', desc: 'Job Number', validate: { req: true, func: validateJobNumber } },
    ],
  });
  const newNumber = answer?.row.rnumber?.trim();
  if (!newNumber) return;
  if (newNumber === proposedNumber) saveLastTemporaryNumber(newNumber);
  // Leave the pages of the job first. They would still use the old number, which belongs to another customer's job.
  const isCurrentJob = current.removal.rnumber === refusedNumber;
  if (isCurrentJob) await navigate.toPage('jobs.html');
  await sync.changeJobNumber(refusedNumber, newNumber);
  if (isCurrentJob) await setCurrentRemoval(newNumber);
  await syncAndShowError({ userDriven: true, rp: newNumber });
}
