import type { SaveRow } from '#database/database';
import type { Contact, Job } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { createRecordModule } from '../base/record';
import { removal } from './removal';

/*
 * A job has contacts (table `Custcon`), each with an address. The addresses of two contacts are also stored in the job
 * itself: the origin ("Uplift") and the destination ("Delivery"). When one copy changes, the functions here return the
 * change of the other copy.
 */

/**
 * Reads and saves the contacts of jobs, such as the customer at the origin. `filter` maps the keys by which callers can
 * search to columns. "nin" excludes several values, and "neq" excludes one.
 */
const contactRecords = createRecordModule('Custcon', {
  label: 'Custcon',
  key: 'ccid',
  filter: {
    type: 'cctype', // such as "Uplift"
    typeNot: ['nin', 'cctype'],
    type1: 'cctype1', // the kind, such as "People" or "Houses"
    groups: 'ccgroups',
    isDSP: 'ccisdsp', // "Y" for a service provider
    isDSPNot: ['neq', 'ccisdsp'], // "Y" leaves out the service providers
  },
});

/** Returns the type for a new contact. If the job already has a contact of this type, adds a number: "Uplift 2". */
function nextType(type: string, contacts: readonly Pick<Contact, 'cctype'>[]): string {
  const contactsOfType = contacts.filter(({ cctype }) => cctype.toLowerCase().includes(type.toLowerCase()));
  return contactsOfType.length ? `${type} ${contactsOfType.length + 1}` : type;
}

/** Maps columns of a job to the columns of a contact with the same value. */
type ColumnMapping = Partial<Record<keyof Job, keyof Contact>>;

/**
 * The customer's name, and the address from which the items are collected, are stored twice: in the job and in its
 * contact at the origin. This maps the columns of the job to those of the contact.
 */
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

/**
 * The address to which the items are delivered is stored twice: in the job and in its contact at the destination. This
 * maps the columns of the job to those of the contact.
 */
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

/** The columns that are copied from a job to its contact when the address in the job is changed, by type of contact. */
const columnsByContactType: Record<string, ColumnMapping> = {
  Uplift: { ...originColumns, rfcountry: 'cccountry', rfcountrycode: 'countrycode' },
  Delivery: { ...destinationColumns, rtname: 'ccname', rtcountry: 'cccountry', rtcountrycode: 'countrycode' },
};

type ContactToSave = SaveRow<'Custcon'>;

/** Returns a name with the last name first, as the office files it: "Smith/Mr John". */
export const formatLastNameFirst = (lastName: unknown, title: unknown, firstName: unknown): string =>
  `${lastName ?? ''}/${title ? `${title} ` : ''}${firstName ?? ''}`.trimEnd();

/**
 * Returns the customer's name with the last name first, as the office files it: "Smith/Mr John". For a company, this is
 * only its name.
 */
export function formatCustomerLastNameFirst(job: Partial<Job>): string | undefined {
  const { rlast: lastName, rtitle: title, rfirst: firstName } = job;
  return firstName ? formatLastNameFirst(lastName, title, firstName) : lastName;
}

/** Returns a contact's name as people say it, such as "Mr John Smith". */
export const displayNameOf = ({ cctitle: title, ccfirst: firstName, ccname: lastName }: Partial<Contact>): string =>
  [title, firstName, lastName].filter(Boolean).join(' ');

const nameColumns = ['cctitle', 'ccfirst', 'ccname'] as const;
export const isNameColumn = (column: string): boolean => nameColumns.some((nameColumn) => nameColumn === column);

/** Returns the columns of a contact that aren't empty. */
const withoutEmptyValues = (contact: ContactToSave): ContactToSave =>
  Object.fromEntries(Object.entries(contact).filter(([, text]) => text));

/**
 * Returns the columns of a job that have to change after the user has changed one of its contacts. The job has copies
 * of the names and addresses at the origin ("Uplift") and at the destination ("Delivery"). Other contacts don't change
 * the job.
 *
 * `contact` is the whole contact, and `changedValues` are the columns that are copied to the job.
 */
function createAddressChange(changedValues: ContactToSave, contact: ContactToSave, job: Job): Partial<Job> {
  // Don't copy an empty last name, because the job would then have no name.
  const isCopied = (column: keyof Contact) =>
    column in changedValues && (column !== 'ccname' || !!changedValues.ccname);
  const copyToJob = (columns: ColumnMapping): Partial<Job> =>
    Object.fromEntries(
      Object.entries(columns).flatMap(([jobColumn, contactColumn]) =>
        isCopied(contactColumn) ? [[jobColumn, changedValues[contactColumn]]] : [],
      ),
    );
  // The company may use another word for "Uplift" or "Delivery". `reverseText` returns the standard word.
  const standardType = reverseText(String(contact.cctype ?? ''));
  if (standardType === 'Uplift') {
    // The job has the parts of the customer's name in several columns, and the whole name in `rname`.
    const address = copyToJob(originColumns);
    const { rlast: lastName, rtitle: title, rfirst: firstName } = { ...job, ...address };
    const isNameChanged = Object.keys(address).some((column) => isNameColumn(originColumns[column as keyof Job] ?? ''));
    return { ...address, ...(isNameChanged && { rname: formatLastNameFirst(lastName, title, firstName) }) };
  }
  if (standardType === 'Delivery') {
    // The job has the name at the destination only as a whole (`rtname`). A contact without a last name doesn't replace
    // a name that the job already has.
    const { ccname: lastName, cctitle: title, ccfirst: firstName } = contact;
    const isNameChanged = nameColumns.some(isCopied) && (lastName || (firstName && !job.rtname));
    const newName = formatLastNameFirst(lastName, title, firstName);
    return { ...copyToJob(destinationColumns), ...(isNameChanged && { rtname: newName }) };
  }
  return {};
}

/**
 * Returns the change of a job that has to be saved together with one of its contacts, because the job has a copy of the
 * contact's address. `contact` is the whole contact as it will be stored. `changedValues` are the columns that are
 * copied to the job, even if they are empty.
 */
async function createJobChanges(
  contact: ContactToSave,
  changedValues = withoutEmptyValues(contact),
): Promise<{ Removal: SaveRow<'Removal'>[] }> {
  const [job] = await removal.getByRp(String(contact.rpidnumber || ''));
  const addressChange = job ? createAddressChange(changedValues, contact, job) : {};
  return { Removal: Object.keys(addressChange).length ? [{ ...addressChange, tableID: job?.tableID }] : [] };
}

/**
 * Copies the address of a contact to its job. With `force`, copies the values in `contact` instead of the stored ones.
 */
async function updateAddress(contact: ContactToSave, force = false): Promise<void> {
  const [storedContact] = await contactRecords.getByTid(contact.tableID);
  if (!storedContact) return;
  const copiedValues = withoutEmptyValues(force ? contact : storedContact);
  const changes = await createJobChanges({ ...storedContact, ...contact }, copiedValues);
  await removal.save(changes.Removal);
}

/**
 * Returns the changes of contacts that have to be saved together with their job, because the job's addresses are also
 * stored in the contacts at the origin and the destination. `changedColumns` are the columns of the job that the user
 * has changed.
 */
async function createContactChanges(job: Partial<Job>, changedColumns: readonly (keyof Job)[]) {
  const contacts = await contactRecords.get({ rp: job.rnumber });
  const changedContacts = contacts.flatMap((contact): ContactToSave[] => {
    // The company may use another word for "Uplift" or "Delivery". `reverseText` returns the standard word.
    const contactColumns = columnsByContactType[reverseText(contact.cctype)] ?? {};
    const change: ContactToSave = Object.fromEntries(
      changedColumns.flatMap((jobColumn) =>
        contactColumns[jobColumn] ? [[contactColumns[jobColumn], job[jobColumn]]] : [],
      ),
    );
    // The job stores the whole name at the destination in one column, including the title and the first name.
    const isWholeName = change.ccname !== undefined && contactColumns.rtname;
    if (isWholeName) Object.assign(change, { cctitle: '', ccfirst: '' });
    if (Object.keys(change).some(isNameColumn)) change.ccfullname = displayNameOf({ ...contact, ...change } as Contact);
    // With `_isAutomatic`, the change doesn't restore a contact that a colleague has deleted.
    return Object.keys(change).length ? [{ ...change, tableID: contact.tableID, _isAutomatic: true }] : [];
  });
  return { Custcon: changedContacts };
}

/** The contacts of a job, with their addresses. */
export const custcon = {
  ...contactRecords,
  nextType,
  createJobChanges,
  createContactChanges,
  // The app doesn't use this function yet. Keep it and its name.
  updateAddress,
};
