/*
 * Shows and prints the summary of the current job. The stored data is displayed first, and the
 * totals are calculated afterwards. A sync loads the summary again only if it has updated this
 * job.
 */
import { JobSummary } from '#core/summary/summary';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { PageVisit } from '#core/view/pages/visit';
import { isFineArt } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { keepJobTotalsUpdated } from './jobDetailsForm';

const summary = new JobSummary();

async function loadSummary(visit: PageVisit): Promise<void> {
  // The kind of job has to be known first, because the summary is loaded according to it.
  const isFineArtJob = await visit.throwIfEnded(isFineArt(true));
  await summary.load({ isFineArt: isFineArtJob, rp: current.removal.rnumber });
}

export const jobSummaryForm = {
  summary,
  async show({ visit }: PageEvent): Promise<void> {
    summary.setPrint('jobSummaryAll');
    visit.onSyncEnd(({ jobs: updatedJobs }) => updatedJobs.includes(current.removal.rnumber) && loadSummary(visit));
    await visit.throwIfEnded(loadSummary(visit));
    // Calculating the totals of a long inventory takes time. Only a printed summary has to wait for it.
    const calculation = attempt('Summary', () => keepJobTotalsUpdated(visit));
    // Otherwise the totals and piece counts could still be missing on paper.
    if (summary.state.isForPrint) await calculation;
  },
  hide: (): void => summary.clear(),
};
