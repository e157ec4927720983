/*
 * Lists the addresses of the current job, leaving out the types Transferee, Uplift and Delivery,
 * loads them when the page is shown and after each sync, and empties the list on hide.
 */
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Contact } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { current } from '#session/current';

const addresses = new DataSource<Contact>();

const load = () => addresses.load(custcon.get({ rp: current.removal.rnumber, typeNot: 'Transferee,Uplift,Delivery' }));

export const addressForm = {
  addresses,
  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  hide: (): void => addresses.clear(),
};
