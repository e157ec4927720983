import { showSyncError } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { showRefreshError } from './fetchJobs';
import { createJobList, type ListedJob, openJob, readListedJobs } from './jobList';

const jobs = createJobList();

const load = () => jobs.load(readListedJobs({ status: 'P' }));

/** The office has yet to say what winning or losing changes on a job. */
async function statusChange(): Promise<void> {
  await currentVisit().throwIfEnded(choose(['Win', 'Lose']));
  await message.alert('Under Construction');
}

/** What waits goes along. The end of the run reads the list again. */
async function refresh(): Promise<void> {
  const answer = await sync.sendPendingChanges({ start: 'now', end: 'now' });
  await sync.finaliseSync();
  if (answer.isPartlyRefused) showSyncError(answer);
  else showRefreshError(answer);
}

const commands: Command[] = [
  { text: 'Update Status', icon: 'status', run: statusChange },
  { text: 'Refresh', icon: 'refresh', run: refresh },
];

/** The jobs that wait for the customer's decision. */
export const followupForm = {
  jobs,
  commands,
  select: (job: ListedJob) => openJob(job, 'jobDetails.html'),
  show: ({ visit }: PageEvent): Promise<void> => visit.loadAndFollowSync(load),
  reset: (): void => jobs.clear(),
};
