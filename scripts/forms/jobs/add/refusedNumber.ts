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

/** The user gives his new job another number, and everything of it goes along. */
export async function offerNewNumber({ job, reason }: AppEvents['jobRefused']): Promise<void> {
  // It may have got another one since.
  if (!(await removal.isNeverSent(job))) return;
  const text = 'The office did not take the new job %1.\n\n%2\n\nDo you want to give it another number?';
  const buttons = ['Another Number', 'Later'];
  if (!(await message.askYesNo(text, { title: 'Job Not Sent', params: [job, reason], buttons }))) return;
  const proposed = nextTemporaryNumber(await removal.getNewJobs());
  const answer = await dynamicModal.open<Removal>({
    title: 'Job Number',
    item: { rnumber: proposed },
    values: [
      { text: 'Number', value: 'rnumber', desc: 'Job Number', validate: { req: true, func: validateJobNumber } },
    ],
  });
  const number = answer?.row.rnumber?.trim();
  if (!number) return;
  if (number === proposed) saveLastTemporaryNumber(number);
  // A page that shows the job would go on under its old number, which is somebody else's.
  const isCurrent = current.removal.rnumber === job;
  if (isCurrent) await navigate.toPage('jobs.html');
  await sync.changeJobNumber(job, number);
  if (isCurrent) await setCurrentRemoval(number);
  await syncAndShowError({ userDriven: true, rp: number });
}
