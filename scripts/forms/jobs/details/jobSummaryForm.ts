import { isFineArt } from '#core/app/fineArt';
import { Summary } from '#core/summary/summary';
import { attempt } from '#core/view/layers/attempt';
import type { PageEvent } from '#core/view/pages/page';
import type { Visit } from '#core/view/pages/visit';
import { current } from '#session/current';
import { countJob } from './jobDetailsForm';

const summary = new Summary();

async function get(visit: Visit): Promise<void> {
  await summary.load({ isFineArt: await visit.keep(isFineArt(true)), rp: current.removal.rnumber });
}

/** All that the device holds about the current job, to be read. */
export const jobSummaryForm = {
  summary,
  async show({ visit }: PageEvent): Promise<void> {
    summary.setPrint('jobSummaryAll');
    visit.afterSync(({ jobs }) => jobs.includes(current.removal.rnumber) && get(visit));
    await visit.keep(get(visit));
    // Adding up a long inventory holds nobody back who only wants to read.
    const counting = attempt('Summary', () => countJob(visit));
    if (summary.state.isForPaper) await counting;
  },
  hide: (): void => summary.clear(),
};
