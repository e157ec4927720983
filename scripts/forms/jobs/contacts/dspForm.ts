import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { Custcon } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { addContact } from './editContact';

declare module '#session/bb' {
  interface BlackboardValues {
    /** Row id of the contact that the details page shows. */
    custcon_tableid: number;
  }
}

const contacts = new DataSource<Custcon>();
/** Without one, all are listed. */
let kind: string | undefined;

function load(): Promise<void> {
  const providers = kind === 'Addresses' ? { isDSPNot: 'Y' } : { isDSP: 'Y' };
  return contacts.load(custcon.get({ rp: current.removal.rnumber, type1: kind, ...providers }));
}

async function add(): Promise<void> {
  await currentVisit().throwIfEnded(addContact(current.removal.rnumber));
  await load();
}

const commands: Command[] = [{ text: 'Add', icon: 'plus', primary: true, run: add }];

/** The job's addresses, or its people, pets, schools or houses. */
export const dspForm = {
  contacts,
  commands,
  open({ tableID }: Custcon): Promise<boolean> {
    bb.set('custcon_tableid', tableID);
    return navigate.toPage('dspDetails.html');
  },
  async show({ params, visit }: PageEvent): Promise<void> {
    kind = params.type || undefined;
    await visit.loadAndFollowSync(load);
  },
  hide: (): void => contacts.clear(),
};
