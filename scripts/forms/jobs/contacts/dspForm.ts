import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { Contact } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { bb } from '#session/bb';
import { current } from '#session/current';
import { addJobAddress } from './editContact';

declare module '#session/bb' {
  interface BlackboardValues {
    /** The row ID of the contact that the user has selected. */
    custcon_tableid: number;
  }
}

const contacts = new DataSource<Contact>();
/** For example "Addresses" or "Pets". If it is undefined, all destination services are listed. */
let listedKind: string | undefined;

/** The destination services (DSP) of a job are people, pets, schools and houses. Its addresses don't belong to them. */
function load(): Promise<void> {
  const dspFilter = listedKind === 'Addresses' ? { isDSPNot: 'Y' } : { isDSP: 'Y' };
  return contacts.load(custcon.get({ rp: current.removal.rnumber, type1: listedKind, ...dspFilter }));
}

async function add(): Promise<void> {
  await currentVisit().throwIfEnded(addJobAddress(current.removal.rnumber));
  await load();
}

const commands: Command[] = [{ text: 'Add', icon: 'plus', primary: true, run: add }];

export const dspForm = {
  contacts,
  commands,
  open({ tableID }: Contact): Promise<boolean> {
    bb.set('custcon_tableid', tableID);
    return navigate.toPage('dspDetails.html');
  },
  async show({ params, visit }: PageEvent): Promise<void> {
    listedKind = params.type || undefined;
    await visit.loadNowAndAfterSync(load);
  },
  hide: (): void => contacts.clear(),
};
