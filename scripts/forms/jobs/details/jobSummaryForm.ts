import { JobSummary } from '#core/summary/summary';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { isFineArt } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { followJobTotals } from './jobDetailsForm';

const summary = new JobSummary();

async function loadSummary(visit: Visit): Promise<void> {
  await summary.load({ isFineArt: await visit.throwIfEnded(isFineArt(true)), rp: current.removal.rnumber });
}

/** The page that shows everything that is known about the current job. Nothing can be edited there. */
export const jobSummaryForm = {
  summary,
  async show({ visit }: PageEvent): Promise<void> {
    summary.setPrint('jobSummaryAll');
    visit.onSyncEnd(({ jobs }) => jobs.includes(current.removal.rnumber) && loadSummary(visit));
    await visit.throwIfEnded(loadSummary(visit));
    // Calculating the totals of a long inventory takes time. Only a printed summary has to wait for it.
    const calculation = attempt('Summary', () => followJobTotals(visit));
    if (summary.state.isForPrint) await calculation;
  },
  hide: (): void => summary.clear(),
};
