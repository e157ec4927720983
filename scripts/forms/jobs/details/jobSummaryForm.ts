import { JobSummary } from '#core/summary/summary';
import { attempt } from '#core/view/dialogs/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { isFineArt } from '#records/jobs/fineArt';
import { current } from '#session/current';
import { followJobTotals } from './jobDetailsForm';

const summary = new JobSummary();

async function get(visit: Visit): Promise<void> {
  await summary.load({ isFineArt: await visit.throwIfEnded(isFineArt(true)), rp: current.removal.rnumber });
}

/** All that the device holds about the current job, to be read. */
export const jobSummaryForm = {
  summary,
  async show({ visit }: PageEvent): Promise<void> {
    summary.setPrint('jobSummaryAll');
    visit.onSyncEnd(({ jobs }) => jobs.includes(current.removal.rnumber) && get(visit));
    await visit.throwIfEnded(get(visit));
    // Adding up a long inventory holds nobody back who only wants to read.
    const counting = attempt('Summary', () => followJobTotals(visit));
    if (summary.state.isForPrint) await counting;
  },
  hide: (): void => summary.clear(),
};
