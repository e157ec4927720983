import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import type { Waybill } from '#database/rows';
import { waybill } from '#records/jobs/waybill';
import { current } from '#session/current';

const details = new DataSource<Waybill>();

/** If no waybill is selected, the page shows all of the current job, because each container of the job may have one. */
export const waybillDetailsForm = {
  details,
  show({ params: { id }, visit }: PageEvent): Promise<void> {
    // Hide the name of the current job, because a waybill from the search may belong to another job.
    if (id) shell.isJobBannerVisible = false;
    const load = () => details.load(id ? waybill.getByTid(id) : waybill.getByRp(current.removal.rnumber));
    return visit.loadNowAndAfterSync(load);
  },
  hide: (): void => details.clear(),
};
