import type { SaveRow } from '#database/database';
import type { Custcon, Removal } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { createRecordModule } from '../base/record';
import { removal } from './removal';

/*
 * A job has contacts (table `Custcon`), each with an address. The two most important ones, at the origin ("Uplift") and
 * at the destination ("Delivery"), are also stored in the job itself. This file keeps both in agreement.
 */

/** Reads and saves the contacts of jobs. `filter` has the keys by which they can be found, and their columns. */
const baseModule = createRecordModule('Custcon', {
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

/** Returns the type for a new contact. If the job has contacts of this type already, a number is added: "Uplift 2". */
function nextType(type: string, contacts: readonly Pick<Custcon, 'cctype'>[]): string {
  const contactsOfType = contacts.filter(({ cctype }) => cctype.toLowerCase().includes(type.toLowerCase()));
  return contactsOfType.length ? `${type} ${contactsOfType.length + 1}` : type;
}

/** The columns of a job, each with the column of the contact that has the same value. */
type ColumnMapping = Partial<Record<keyof Removal, keyof Custcon>>;

/** The customer's name, and the address from which the items are collected. */
const originColumns: ColumnMapping = {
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

/** The address to which the items are delivered. */
const destinationColumns: ColumnMapping = {
  rtadd1: 'ccadd1',
  rtadd2: 'ccadd2',
  rtsub: 'ccsuburb',
  rtpost: 'ccpost',
  rtphone: 'ccwork',
  rtmobile: 'ccmobile',
  rtemail: 'ccemail',
  rtaccess: 'ccaccess',
};

/** What a contact takes over when the job's own address is changed, by the type of the contact. */
const columnsByContactType: Record<string, ColumnMapping> = {
  Uplift: { ...originColumns, rfcountry: 'cccountry', rfcountrycode: 'countrycode' },
  Delivery: { ...destinationColumns, rtname: 'ccname', rtcountry: 'cccountry', rtcountrycode: 'countrycode' },
};

type Contact = SaveRow<'Custcon'>;

/** Returns a name as the office files it, such as "Smith/Mr John". */
export const officeNameOf = (lastName: unknown, title: unknown, firstName: unknown): string =>
  `${lastName ?? ''}/${title ? `${title} ` : ''}${firstName ?? ''}`.trimEnd();

/** Returns the customer's name as the office files it. A company has only a last name, and no slash. */
export const officeNameOfJob = ({ rlast, rtitle, rfirst }: Partial<Removal>): string | undefined =>
  rfirst ? officeNameOf(rlast, rtitle, rfirst) : rlast;

/** Returns a contact's name as people say it, such as "Mr John Smith". */
export const displayNameOf = ({ cctitle, ccfirst, ccname }: Partial<Custcon>): string =>
  [cctitle, ccfirst, ccname].filter(Boolean).join(' ');

const nameColumns = ['cctitle', 'ccfirst', 'ccname'] as const;
export const isNameColumn = (column: string): boolean => nameColumns.some((nameColumn) => nameColumn === column);

const withoutEmptyValues = (contact: Contact): Contact =>
  Object.fromEntries(Object.entries(contact).filter(([, text]) => text));

/**
 * Returns the changes of a job's own address when one of its contacts has changed. `contact` is the whole contact, and
 * `changedValues` are the columns that the job takes over. Contacts other than those at the origin and the destination
 * don't change the job.
 */
function createAddressChange(changedValues: Contact, contact: Contact, job: Removal): Partial<Removal> {
  // An empty last name is not taken over, because a job would then be without a name.
  const isTakenOver = (column: keyof Custcon) =>
    column in changedValues && (column !== 'ccname' || !!changedValues.ccname);
  const takeOver = (columns: ColumnMapping): Partial<Removal> =>
    Object.fromEntries(
      Object.entries(columns).flatMap(([jobColumn, contactColumn]) =>
        isTakenOver(contactColumn) ? [[jobColumn, changedValues[contactColumn]]] : [],
      ),
    );
  // The company may have its own word for "Uplift" or "Delivery".
  const standardType = reverseText(String(contact.cctype ?? ''));
  switch (standardType) {
    case 'Uplift': {
      const address = takeOver(originColumns);
      const { rlast, rtitle, rfirst } = { ...job, ...address };
      const isNameChanged = Object.keys(address).some((column) =>
        isNameColumn(originColumns[column as keyof Removal] ?? ''),
      );
      return { ...address, ...(isNameChanged && { rname: officeNameOf(rlast, rtitle, rfirst) }) };
    }
    case 'Delivery': {
      const rtname = officeNameOf(contact.ccname, contact.cctitle, contact.ccfirst);
      const isNameChanged = nameColumns.some(isTakenOver) && (contact.ccname || (contact.ccfirst && !job.rtname));
      return { ...takeOver(destinationColumns), ...(isNameChanged && { rtname }) };
    }
    default:
      return {};
  }
}

/**
 * Returns the change of the job that has to be saved with a contact, because the job also stores the contact's address.
 * `contact` is the whole contact as it will be stored. Of its columns, the job takes over `changedValues`, even if they
 * are empty.
 */
async function createJobChanges(
  contact: Contact,
  changedValues = withoutEmptyValues(contact),
): Promise<{ Removal: SaveRow<'Removal'>[] }> {
  const [job] = await removal.getByRp(String(contact.rpidnumber || ''));
  const addressChange = job ? createAddressChange(changedValues, contact, job) : {};
  return { Removal: Object.keys(addressChange).length ? [{ ...addressChange, tableID: job?.tableID }] : [] };
}

/** Copies a contact's address into its job: as it is stored or, with `force`, as it is given. */
async function updateAddress(contact: Contact, force = false): Promise<void> {
  const [storedContact] = await baseModule.getByTid(contact.tableID);
  if (!storedContact) return;
  const copiedValues = withoutEmptyValues(force ? contact : storedContact);
  const changes = await createJobChanges({ ...storedContact, ...contact }, copiedValues);
  await removal.save(changes.Removal);
}

/**
 * Returns the changes of the contacts that have to be saved with a job, because its own address is also stored in them.
 * `changedColumns` are the columns of the job that the user has changed.
 */
async function createContactChanges(job: Partial<Removal>, changedColumns: readonly (keyof Removal)[]) {
  const contacts = await baseModule.get({ rp: job.rnumber });
  const changedContacts = contacts.flatMap((contact): Contact[] => {
    const columns = columnsByContactType[reverseText(contact.cctype)] ?? {};
    const change: Contact = Object.fromEntries(
      changedColumns.flatMap((column) => (columns[column] ? [[columns[column], job[column]]] : [])),
    );
    // The job has the name at the destination in one column, with the title and the first name in it.
    if (change.ccname !== undefined && columns.rtname) Object.assign(change, { cctitle: '', ccfirst: '' });
    if (Object.keys(change).some(isNameColumn)) change.ccfullname = displayNameOf({ ...contact, ...change } as Custcon);
    return Object.keys(change).length ? [{ ...change, tableID: contact.tableID, _isAutomatic: true }] : [];
  });
  return { Custcon: changedContacts };
}

/** The contacts of a job, with their addresses. */
export const custcon = {
  ...baseModule,
  nextType,
  createJobChanges,
  createContactChanges,
  // The app doesn't call this. It is available to others by name.
  updateAddress,
};
