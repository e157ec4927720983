import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Waybill } from '#database/rows';
import { waybill } from '#records/jobs/waybill';

const waybills = new DataSource<Waybill>({
  search: ['wdesc', 'wnumber', 'wtype', 'wstatus', 'rpidnumber'],
  pageSize: 20,
});

const load = () => waybills.load(waybill.get());

const commands: Command[] = [{ text: 'All', icon: 'filter', run: () => waybills.search('') }];

export const waybillsForm = {
  waybills,
  commands,
  searchSelect: ({ tableID }: Waybill) => navigate.toPage(`waybillDetails.html?id=${tableID}`),

  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  reset: (): void => waybills.clear(),
};
