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

/**
 * What was named after the job's customer keeps his name when it is corrected: the destination with its contact, and the
 * invoices that are still open. `before` is the job as it was.
 */
export async function followName(before: Job): Promise<void> {
  const [after] = await removal.getByTid(before.tableID);
  if (!after || !before.rname || spoken(before) === spoken(after)) return;
  const { tableID, rnumber, rtname } = after;
  const destination = renamed(rtname, before, after);
  if (destination !== rtname) await removal.save({ tableID, rtname: destination, _unasked: true });
  const contacts = (await custcon.get({ rp: rnumber })).filter(({ cctype }) => reverseText(cctype) === 'Delivery');
  await custcon.save(
    contacts.flatMap((contact) => {
      const name = renamedContact(contact, before, after);
      const ccfullname = spokenName({ ...contact, ...name });
      return ccfullname === spokenName(contact)
        ? []
        : [{ ...name, ccfullname, tableID: contact.tableID, _unasked: true }];
    }),
  );
  const invoices = await custinvh.get({ rp: rnumber, updated: 'N' });
  await custinvh.save(
    invoices.flatMap((invoice) => {
      const cihname = renamed(invoice.cihname, before, after);
      if (cihname === invoice.cihname) return [];
      const cihonedesc = renamed(invoice.cihonedesc, before, after);
      return [{ tableID: invoice.tableID, cihname, cihonedesc, _unasked: true }];
    }),
  );
}
