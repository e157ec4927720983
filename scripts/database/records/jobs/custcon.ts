import type { SaveRow } from '#database/database';
import type { Contact, Job } from '#database/rows';
import { reverseText } from '#session/language/translation';
import { createRecordModule } from '../base/record';
import { removal } from './removal';

/*
 * The addresses at the origin and the destination are stored twice: in the job itself, and in its contacts of the types
 * "Uplift" and "Delivery". What the user changes in one copy is also changed in the other one. All other values stay,
 * because they may be newer in the other copy.
 *
 * | What the user changes   | In the contact: the job …                 | In the job: the contact …             |
 * | ----------------------- | ----------------------------------------- | ------------------------------------- |
 * | address, phone, e-mail  | gets the new value, even an empty one     | gets the new value, even an empty one |
 * | country                 | keeps its country                         | gets the new country                  |
 * | name at the origin      | gets the new name, but no empty last name | gets the new name                     |
 * | name at the destination | gets the new name as "Smith/Mr John"      | gets the whole name as its last name  |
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

/** Returns "Uplift 2" if the job already has an "Uplift". */
function nextType(type: string, contacts: readonly Pick<Contact, 'cctype'>[]): string {
  const contactsOfType = contacts.filter(({ cctype }) => cctype.toLowerCase().includes(type.toLowerCase()));
  return contactsOfType.length ? `${type} ${contactsOfType.length + 1}` : type;
}

/** Maps columns of a job to the columns of a contact with the same value. */
type ColumnMapping = Partial<Record<keyof Job, keyof Contact>>;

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

/** The columns that are copied from a job to its contacts. */
const columnsByContactType: Record<string, ColumnMapping> = {
  Uplift: { ...originColumns, rfcountry: 'cccountry', rfcountrycode: 'countrycode' },
  Delivery: { ...destinationColumns, rtname: 'ccname', rtcountry: 'cccountry', rtcountrycode: 'countrycode' },
};

type ContactToSave = SaveRow<'Custcon'>;

/** Returns a name as the office files it: "Smith/Mr John". */
export const formatLastNameFirst = (lastName: unknown, title: unknown, firstName: unknown): string =>
  `${lastName ?? ''}/${title ? `${title} ` : ''}${firstName ?? ''}`.trimEnd();

/** Without a first name, the customer is a company. */
export function formatCustomerLastNameFirst(job: Partial<Job>): string | undefined {
  const { rlast: lastName, rtitle: title, rfirst: firstName } = job;
  return firstName ? formatLastNameFirst(lastName, title, firstName) : lastName;
}

/** Returns a name as people say it: "Mr John Smith". */
export const displayNameOf = ({ cctitle: title, ccfirst: firstName, ccname: lastName }: Partial<Contact>): string =>
  [title, firstName, lastName].filter(Boolean).join(' ');

const nameColumns = ['cctitle', 'ccfirst', 'ccname'] as const;
export const isNameColumn = (column: string): boolean => nameColumns.some((nameColumn) => nameColumn === column);

const withoutEmptyValues = (contact: ContactToSave): ContactToSave =>
  Object.fromEntries(Object.entries(contact).filter(([, text]) => text));

function createAddressChange(changedValues: ContactToSave, contact: ContactToSave, job: Job): Partial<Job> {
  // With an empty last name, the job would have no name.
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
 * Save the result together with the contact. `contact` is the whole contact as it will be stored. `changedValues` are
 * copied to the job, even if they are empty. By default, these are all values that aren't empty.
 */
async function createJobChanges(
  contact: ContactToSave,
  changedValues = withoutEmptyValues(contact),
): Promise<{ Removal: SaveRow<'Removal'>[] }> {
  const [job] = await removal.getByRp(String(contact.rpidnumber || ''));
  const addressChange = job ? createAddressChange(changedValues, contact, job) : {};
  return { Removal: Object.keys(addressChange).length ? [{ ...addressChange, tableID: job?.tableID }] : [] };
}

/** With `force`, copies the values in `contact` instead of the stored ones. */
async function updateAddress(contact: ContactToSave, force = false): Promise<void> {
  const [storedContact] = await contactRecords.getByTid(contact.tableID);
  if (!storedContact) return;
  const copiedValues = withoutEmptyValues(force ? contact : storedContact);
  const changes = await createJobChanges({ ...storedContact, ...contact }, copiedValues);
  await removal.save(changes.Removal);
}

/** Save the result together with the job. */
async function createContactChanges(job: Partial<Job>, changedColumns: readonly (keyof Job)[]) {
  const contacts = await contactRecords.get({ rp: job.rnumber });
  const changedContacts = contacts.flatMap((contact): ContactToSave[] => {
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
