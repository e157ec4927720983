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
    /** The row ID of the contact that the user has selected. The page with the details of a contact shows this one. */
    custcon_tableid: number;
  }
}

const contacts = new DataSource<Contact>();
/** The kind of contacts that the page lists, for example "Addresses" or "Pets". If it is undefined, all are listed. */
let listedKind: string | undefined;

/** Loads the contacts of the current job that have the listed kind. Addresses are no destination services (DSP). */
function load(): Promise<void> {
  const dspFilter = listedKind === 'Addresses' ? { isDSPNot: 'Y' } : { isDSP: 'Y' };
  return contacts.load(custcon.get({ rp: current.removal.rnumber, type1: listedKind, ...dspFilter }));
}

async function add(): Promise<void> {
  await currentVisit().throwIfEnded(addJobAddress(current.removal.rnumber));
  await load();
}

const commands: Command[] = [{ text: 'Add', icon: 'plus', primary: true, run: add }];

/**
 * The page that lists the addresses of the job, or the contacts for its destination services (DSP): people, pets,
 * schools and houses.
 */
export const dspForm = {
  contacts,
  commands,
  /** Opens the page with the details of a contact. */
  open({ tableID }: Contact): Promise<boolean> {
    bb.set('custcon_tableid', tableID); // a shared value, from which that page reads which contact to show
    return navigate.toPage('dspDetails.html');
  },
  async show({ params, visit }: PageEvent): Promise<void> {
    listedKind = params.type || undefined;
    await visit.loadNowAndAfterSync(load);
  },
  hide: (): void => contacts.clear(),
};
