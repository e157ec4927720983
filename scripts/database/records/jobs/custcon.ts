import type { SaveRow } from '#database/database';
import type { Custcon, Removal } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { createRecordModule } from '../base/record';
import { removal } from './removal';

const frame = createRecordModule('Custcon', {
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
};

/** What a job's own address says of its contact. */
const columnsAt: Record<string, Columns> = {
  Uplift: { ...originColumns, rfcountry: 'cccountry', rfcountrycode: 'countrycode' },
  Delivery: { ...destinationColumns, rtname: 'ccname', rtcountry: 'cccountry', rtcountrycode: 'countrycode' },
};

type Contact = SaveRow<'Custcon'>;

/** How the office files a name: "Smith/Mr John". */
export const officeNameOf = (last: unknown, title: unknown, first: unknown): string =>
  `${last ?? ''}/${title ? `${title} ` : ''}${first ?? ''}`.trimEnd();

/** The same of a job, whose customer may be a company. */
export const officeNameOfJob = ({ rlast, rtitle, rfirst }: Partial<Removal>): string | undefined =>
  rfirst ? officeNameOf(rlast, rtitle, rfirst) : rlast;

/** How people say it: "Mr John Smith". */
export const displayNameOf = ({ cctitle, ccfirst, ccname }: Partial<Custcon>): string =>
  [cctitle, ccfirst, ccname].filter(Boolean).join(' ');

const nameParts = ['cctitle', 'ccfirst', 'ccname'] as const;
export const isNameColumn = (column: string): boolean => nameParts.some((part) => part === column);

const filledIn = (contact: Contact): Contact => Object.fromEntries(Object.entries(contact).filter(([, text]) => text));

/** What the job's own address takes over of what its contact says. No name of a job loses its last name. */
function addressOf(says: Contact, contact: Contact, job: Removal): Partial<Removal> {
  const isTold = (column: keyof Custcon) => column in says && (column !== 'ccname' || !!says.ccname);
  const told = (columns: Columns): Partial<Removal> =>
    Object.fromEntries(Object.entries(columns).flatMap(([to, from]) => (isTold(from) ? [[to, says[from]]] : [])));
  switch (reverseText(String(contact.cctype ?? ''))) {
    case 'Uplift': {
      const address = told(originColumns);
      const { rlast, rtitle, rfirst } = { ...job, ...address };
      const isNamed = Object.keys(address).some((column) => isNameColumn(originColumns[column as keyof Removal] ?? ''));
      return { ...address, ...(isNamed && { rname: officeNameOf(rlast, rtitle, rfirst) }) };
    }
    case 'Delivery': {
      const rtname = officeNameOf(contact.ccname, contact.cctitle, contact.ccfirst);
      const isNamed = nameParts.some(isTold) && (contact.ccname || (contact.ccfirst && !job.rtname));
      return { ...told(destinationColumns), ...(isNamed && { rtname }) };
    }
    default:
      return {};
  }
}

/** What changes with a contact, as it will stand: its job's own address takes over what it `says`, also what is empty there. */
async function createJobChanges(
  contact: Contact,
  says = filledIn(contact),
): Promise<{ Removal: SaveRow<'Removal'>[] }> {
  const [job] = await removal.getByRp(String(contact.rpidnumber || ''));
  const address = job ? addressOf(says, contact, job) : {};
  return { Removal: Object.keys(address).length ? [{ ...address, tableID: job?.tableID }] : [] };
}

/** Copies the origin or destination contact into its job's own address: as it is stored or, with `force`, as it is given. */
async function updateAddress(row: Contact, force = false): Promise<void> {
  const [stored] = await frame.getByTid(row.tableID);
  if (stored)
    await removal.save((await createJobChanges({ ...stored, ...row }, filledIn(force ? row : stored))).Removal);
}

/** What changes with a job's own address, in which these columns were entered: its contact there says the same. */
async function createContactChanges(job: Partial<Removal>, entered: readonly (keyof Removal)[]) {
  const contacts = await frame.get({ rp: job.rnumber });
  const corrected = contacts.flatMap((contact): Contact[] => {
    const columns = columnsAt[reverseText(contact.cctype)] ?? {};
    const row: Contact = Object.fromEntries(
      entered.flatMap((column) => (columns[column] ? [[columns[column], job[column]]] : [])),
    );
    if (row.ccname !== undefined && columns.rtname) Object.assign(row, { cctitle: '', ccfirst: '' });
    if (Object.keys(row).some(isNameColumn)) row.ccfullname = displayNameOf({ ...contact, ...row } as Custcon);
    return Object.keys(row).length ? [{ ...row, tableID: contact.tableID, _isAutomatic: true }] : [];
  });
  return { Custcon: corrected };
}

/** The contacts and addresses of a job. */
export const custcon = {
  ...frame,
  nextType,
  createJobChanges,
  createContactChanges,
  // Offered by name; the app itself has no caller.
  updateAddress,
};
