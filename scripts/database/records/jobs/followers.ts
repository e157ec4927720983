import type { SaveRow } from '#database/database';
import type { Custcon, Removal } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { custinvh } from '../account/custinvh';
import { custcon, filedName, spokenName } from './custcon';
import { removal } from './removal';

type Job = Partial<Removal>;

const personOf = ({ rtitle, rfirst, rlast }: Job) => ({ cctitle: rtitle, ccfirst: rfirst, ccname: rlast });
const spoken = (job: Job): string => spokenName(personOf(job));

/** The ways in which papers name a customer. */
const formsOf = (job: Job) => [job.rlast, spoken(job), filedName(job)];

/** A text that named the customer does so again, in the form in which it did; any other stays. */
function renamed(text: string, before: Job, after: Job): string {
  const form = text ? formsOf(before).indexOf(text) : -1;
  if (form >= 0) return formsOf(after)[form] || text;
  return text && text === before.rname ? spoken(after) : text;
}

/** What a contact is called afterwards, where it is the customer himself. */
function renamedContact(contact: Custcon, before: Job, after: Job): Partial<Custcon> {
  const old = personOf(before);
  if ((['cctitle', 'ccfirst', 'ccname'] as const).every((part) => contact[part] === (old[part] ?? '')))
    return personOf(after);
  return contact.cctitle || contact.ccfirst ? {} : { ccname: renamed(contact.ccname, before, after) };
}

type Followers = { [T in 'Removal' | 'Custcon' | 'Custinvh']: SaveRow<T>[] };

/**
 * What was named after the job's customer keeps his name when it is corrected: the destination with its contact, and the
 * invoices that are still open. The contacts are given as they will stand.
 */
async function followName(before: Job, after: Job, contacts: readonly Custcon[]): Promise<Followers> {
  if (!before.rname || spoken(before) === spoken(after)) return { Removal: [], Custcon: [], Custinvh: [] };
  const { tableID, rnumber, rtname = '' } = after;
  const destination = renamed(rtname, before, after);
  const there = contacts.filter(({ cctype }) => reverseText(cctype) === 'Delivery');
  const invoices = await custinvh.get({ rp: rnumber, updated: 'N' });
  return {
    Removal: destination === rtname ? [] : [{ tableID, rtname: destination, _unasked: true }],
    Custcon: there.flatMap((contact) => {
      const name = renamedContact(contact, before, after);
      const ccfullname = spokenName({ ...contact, ...name });
      return ccfullname === spokenName(contact)
        ? []
        : [{ ...name, ccfullname, tableID: contact.tableID, _unasked: true }];
    }),
    Custinvh: invoices.flatMap((invoice) => {
      const cihname = renamed(invoice.cihname, before, after);
      if (cihname === invoice.cihname) return [];
      const cihonedesc = renamed(invoice.cihonedesc, before, after);
      return [{ tableID: invoice.tableID, cihname, cihonedesc, _unasked: true }];
    }),
  };
}

/*
 * A job and its contacts hold the same addresses. What follows from a change is stored with it: otherwise an app that ends
 * between would leave the customer with two names.
 */

/** What changes with a job, in which these columns were entered. */
export async function followersOfJob(before: Job, after: Job, entered: readonly (keyof Removal)[]): Promise<Followers> {
  const stored = await custcon.get({ rp: after.rnumber });
  const news = custcon.followJob(stored, Object.fromEntries(entered.map((column) => [column, after[column]])));
  const contacts = stored.map((contact) => ({
    ...contact,
    ...news.find(({ tableID }) => tableID === contact.tableID),
  }));
  const names = await followName(before, after, contacts as Custcon[]);
  return { ...names, Custcon: [...news, ...names.Custcon] };
}

/** What changes with a contact: its job's own address takes over what it `says`. */
export async function followersOfContact(contact: Custcon, says: SaveRow<'Custcon'>): Promise<Partial<Followers>> {
  const [job] = await removal.getByRp(contact.rpidnumber);
  const address = job && custcon.addressOf(says, contact, job);
  if (!address || !Object.keys(address).length) return {};
  const stored = await custcon.get({ rp: contact.rpidnumber });
  const contacts = stored.map((other) => (other.tableID === contact.tableID ? contact : other));
  const names = await followName(job, { ...job, ...address }, contacts);
  return { ...names, Removal: [{ ...address, tableID: job.tableID }, ...names.Removal] };
}
