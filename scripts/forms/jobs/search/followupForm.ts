import { showSyncError } from '#core/sync/requests/syncDialogs';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { showRefreshError } from './fetchJobs';
import { createJobList, type ListedJob, openJob, readListedJobs } from './jobList';

const jobs = createJobList();

/** "P" stands for pending jobs: the customer hasn't decided yet. */
const load = () => jobs.load(readListedJobs({ status: 'P' }));

/** Not finished: it isn't decided yet what changes in a job that is won or lost. */
async function statusChange(): Promise<void> {
  await currentVisit().throwIfEnded(showActionSheet(['Win', 'Lose']));
  await message.alert('Under Construction');
}

async function refresh(): Promise<void> {
  const result = await sync.sendPendingChanges({ start: 'now', end: 'now' });
  await sync.finaliseSync();
  if (result.areSomeChangesRefused) showSyncError(result);
  else showRefreshError(result);
}

const commands: Command[] = [
  { text: 'Update Status', icon: 'status', run: statusChange },
  { text: 'Refresh', icon: 'refresh', run: refresh },
];

export const followupForm = {
  jobs,
  commands,
  select: (job: ListedJob) => openJob(job, 'jobDetails.html'),
  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  reset: (): void => jobs.clear(),
};
