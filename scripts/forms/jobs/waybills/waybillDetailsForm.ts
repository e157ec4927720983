import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import type { Waybill } from '#database/rows';
import { waybill } from '#records/jobs/waybill';
import { current } from '#session/current';

const details = new DataSource<Waybill>();

/** The waybill that was tapped in the search, or else all of the current job: each container may have its own. */
export const waybillDetailsForm = {
  details,
  show({ params: { id }, visit }: PageEvent): Promise<void> {
    // It may be any job's: the banner would claim it for the current one.
    if (id) shell.banner = false;
    const load = () => details.load(id ? waybill.getByTid(id) : waybill.getByRp(current.removal.rnumber));
    return visit.loadAndFollowSync(load);
  },
  hide: (): void => details.clear(),
};
