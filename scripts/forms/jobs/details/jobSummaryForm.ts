import { JobSummary } from '#core/summary/summary';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { PageVisit } from '#core/view/pages/visit';
import { isFineArt } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { keepJobTotalsUpdated } from './jobDetailsForm';

const summary = new JobSummary();

async function loadSummary(visit: PageVisit): Promise<void> {
  const isFineArtJob = await visit.throwIfEnded(isFineArt(true)); // `true` checks the current job again
  await summary.load({ isFineArt: isFineArtJob, rp: current.removal.rnumber });
}

/** The page that shows all data of the current job. Nothing can be edited there. */
export const jobSummaryForm = {
  summary,
  async show({ visit }: PageEvent): Promise<void> {
    summary.setPrint('jobSummaryAll'); // the ID of the element that is printed
    // `current.removal.rnumber` is the number of the current job.
    visit.onSyncEnd(({ jobs: updatedJobs }) => updatedJobs.includes(current.removal.rnumber) && loadSummary(visit));
    await visit.throwIfEnded(loadSummary(visit));
    // Calculating the totals of a long inventory takes time. Only a printed summary has to wait for it. If the
    // calculation fails, `attempt` tells the user.
    const calculation = attempt('Summary', () => keepJobTotalsUpdated(visit));
    if (summary.state.isForPrint) await calculation;
  },
  hide: (): void => summary.clear(),
};
