import type { SaveRow } from '#database/database';
import type { Custcon, Removal } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { record } from '../base/record';
import { removal } from './removal';

const frame = record('Custcon', {
  label: 'Custcon',
  key: 'ccid',
  filter: {
    type: 'cctype',
    typeNot: ['nin', 'cctype'],
    type1: 'cctype1',
    groups: 'ccgroups',
    isDSP: 'ccisdsp',
    isDSPNot: ['neq', 'ccisdsp'],
  },
});

/** The type under which a further entry is stored: the second "Uplift" is an "Uplift 2". */
function nextType(type: string, rows: readonly Pick<Custcon, 'cctype'>[]): string {
  const same = rows.filter(({ cctype }) => cctype.toLowerCase().includes(type.toLowerCase()));
  return same.length ? `${type} ${same.length + 1}` : type;
}

type Columns = Partial<Record<keyof Removal, keyof Custcon>>;

const originColumns: Columns = {
  rtitle: 'cctitle',
  rfirst: 'ccfirst',
  rlast: 'ccname',
  rfadd1: 'ccadd1',
  rfadd2: 'ccadd2',
  rfsub: 'ccsuburb',
  rfpost: 'ccpost',
  rfphone: 'ccwork',
  rfmobile: 'ccmobile',
  remail: 'ccemail',
  rfaccess: 'ccaccess',
  rfcountry: 'cccountry',
  rfcountrycode: 'countrycode',
};

const destinationColumns: Columns = {
  rtadd1: 'ccadd1',
  rtadd2: 'ccadd2',
  rtsub: 'ccsuburb',
  rtpost: 'ccpost',
  rtphone: 'ccwork',
  rtmobile: 'ccmobile',
  rtemail: 'ccemail',
  rtaccess: 'ccaccess',
  rtcountry: 'cccountry',
  rtcountrycode: 'countrycode',
};

type Contact = SaveRow<'Custcon'>;

/** How the office files a name: "Smith/Mr John". */
export const fullName = (last: unknown, title: unknown, first: unknown): string =>
  `${last ?? ''}/${title ? `${title} ` : ''}${first ?? ''}`.trimEnd();

/** The same of a job, whose customer may be a company. */
export const filedName = ({ rlast, rtitle, rfirst }: Partial<Removal>): string | undefined =>
  rfirst ? fullName(rlast, rtitle, rfirst) : rlast;

/** How people say it: "Mr John Smith". */
export const spokenName = ({ cctitle, ccfirst, ccname }: Partial<Custcon>): string =>
  [cctitle, ccfirst, ccname].filter(Boolean).join(' ');

/** What the contact says; of one column it may say that it is empty. A job is never without a last name. */
const said = (columns: Columns, contact: Contact): Partial<Removal> =>
  Object.fromEntries(
    Object.entries(columns).flatMap(([to, from]) =>
      contact[from] || (from in contact && to !== 'rlast') ? [[to, contact[from]]] : [],
    ),
  );

/** What the job's own address takes over from a contact. One that says nothing of the name leaves the job's as it is. */
function addressOf(contact: Contact, stored: Custcon, job: Removal): Partial<Removal> | undefined {
  const { cctype, ccname, cctitle, ccfirst } = { ...stored, ...contact };
  const isNamed = !!(cctitle || ccfirst || ccname) && ['cctitle', 'ccfirst', 'ccname'].some((part) => part in contact);
  switch (reverseText(String(cctype ?? ''))) {
    case 'Uplift': {
      const columns = said(originColumns, contact);
      const { rlast, rtitle, rfirst } = { ...job, ...columns };
      return { ...columns, ...(isNamed && { rname: fullName(rlast, rtitle, rfirst) }) };
    }
    case 'Delivery':
      return {
        ...said(destinationColumns, contact),
        ...(isNamed && { rtname: fullName(ccname, cctitle, ccfirst) }),
      };
  }
}

/** What the contact knows; the job keeps the rest. */
const filled = (contact: Custcon): Contact => Object.fromEntries(Object.entries(contact).filter(([, value]) => value));

/**
 * Copies the origin or destination contact into its job's own address: what it knows, or, with `force`, exactly what
 * stands in the row given, emptied columns too. Rejects when the job could not be saved.
 */
async function updateAddress(row: Contact, force = false): Promise<void> {
  const [stored] = await frame.getByTid(row.tableID);
  const [job] = await removal.getByRp(stored?.rpidnumber);
  const address = stored && job && addressOf(force ? row : filled(stored), stored, job);
  if (address && Object.keys(address).length) await removal.save({ ...address, tableID: job.tableID });
}

/** The same the other way: what becomes of the job's contacts when its own address is changed. */
const followJob = (contacts: readonly Custcon[], changes: Partial<Removal>): Contact[] =>
  contacts.flatMap((contact): Contact[] => {
    const side = reverseText(contact.cctype);
    const columns = side === 'Uplift' ? originColumns : side === 'Delivery' ? destinationColumns : {};
    const cells = Object.entries(columns).filter(([from]) => from in changes);
    const row: Partial<Custcon> = Object.fromEntries(cells.map(([from, to]) => [to, changes[from as keyof Removal]]));
    if (side === 'Delivery' && 'rtname' in changes)
      Object.assign(row, { ccname: changes.rtname, cctitle: '', ccfirst: '' });
    const isRenamed = ['cctitle', 'ccfirst', 'ccname'].some((part) => part in row);
    if (isRenamed) row.ccfullname = spokenName({ ...contact, ...row });
    return Object.keys(row).length ? [{ ...row, tableID: contact.tableID, _unasked: true }] : [];
  });

/** The contacts and addresses of a job. */
export const custcon = { ...frame, nextType, addressOf, filled, updateAddress, followJob };
