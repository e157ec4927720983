/*
 * Opens the forms that add an address to a job or edit one of its contacts, and carries the result
 * over to the job itself. Both hand the form a preSave, which completes the row with derived
 * values, and getDependentRows, which supplies the changes to the job that go with it. After a
 * form that was answered, the current job is reloaded, because its row may have changed too. A new
 * address passes on the whole contact, an existing one just its edited columns.
 */
import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import type { Contact } from '#database/rows';
import { reloadCurrentJob } from '#records/diary/currentJob';
import { custcon, displayNameOf, isNameColumn } from '#records/jobs/custcon';
import { getText } from '#session/language/translation';
import { accessField, areaField, codeLookup, countryFields, required } from '../fields';

/** For fields that are hidden until the user unfolds their group. */
const hiddenDetail = { disabled: true, groupClass: 'hideable detailsHide' } as const;

/**
 * The user chooses the type here, and it has to be filled in like the suburb. The fields of the
 * last group are disabled: their values come from the item that addJobAddress passes in.
 */
const newAddressFields: Fields<Contact> = [
  {
    group: 'Address',
    text: 'Type',
    value: 'cctype',
    getText: true,
    ...codeLookup('Address', { getText: true }),
    ...required,
  },
  { text: 'Line 1', value: 'ccadd1' },
  { text: 'Line 2', value: 'ccadd2' },
  { text: 'Suburb', value: 'ccsuburb', desc: 'Suburb, State', ...required },
  ...countryFields<Contact>('cccountry', 'countrycode'),
  { text: 'Post', value: 'ccpost' },
  { text: 'Access', value: 'ccaccess', ...accessField('3em') },
  { group: 'Contact', text: 'Title', value: 'cctitle', ...codeLookup('Title') },
  { text: 'First Name', value: 'ccfirst' },
  { text: 'Last Name', value: 'ccname' },
  { text: 'Tel (Work)', value: 'ccwork', ...areaField('3em') },
  { text: 'Tel (Home)', value: 'cchome', ...areaField('3em') },
  { text: 'Tel (Mobile)', value: 'ccmobile', ...areaField('3em') },
  { text: 'Email', value: 'ccemail', type: 'email' },
  { group: 'Other', text: 'Job Number', value: 'rpidnumber', ...hiddenDetail },
  { text: 'Job Type', value: 'cctype1', ...hiddenDetail },
  { text: 'Is DSP', value: 'ccisdsp', ...hiddenDetail }, // whether this is a destination service provider
];

/**
 * The type can't be changed for an existing contact, so no numbering such as "Uplift 2" is needed
 * when it is saved.
 */
const existingContactFields: Fields<Contact> = [
  { group: 'Address', text: 'Type', value: 'cctype', desc: 'Address Type', getText: true, disabled: true, ...required },
  { text: 'Title', value: 'cctitle', desc: 'Title', ...codeLookup('Title') },
  { text: 'First Name', value: 'ccfirst', desc: 'First Name' },
  { text: 'Last Name', value: 'ccname', desc: 'last Name' },
  { text: 'Line 1', value: 'ccadd1', desc: 'Address Line 1' },
  { text: 'Line 2', value: 'ccadd2', desc: 'Address Line 2' },
  { text: 'Suburb', value: 'ccsuburb', desc: 'Suburb, State', ...required },
  ...countryFields<Contact>('cccountry', 'countrycode', { desc: 'Country' }),
  { text: 'Post', value: 'ccpost', desc: 'Post Code' },
  { text: 'Access', value: 'ccaccess', desc: 'Access Details', ...accessField('3em') },
  { text: 'Contact Name', value: 'cccontact', desc: 'Contact Details' },
  { text: 'Contact (Work)', value: 'ccwork', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Contact (Home)', value: 'cchome', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Contact (Mobile)', value: 'ccmobile', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Email', value: 'ccemail', desc: 'Email Address', type: 'email' },
];

/**
 * If the job already has an address of this type, adds a number: the second "Uplift" becomes "Uplift 2". Otherwise it
 * would replace the origin of the job.
 */
async function completeNewAddress(newAddress: Partial<Contact>): Promise<Partial<Contact>> {
  const { rpidnumber: jobNumber, cctype: type = '' } = newAddress;
  // The same filter as for the list of addresses: people, pets, schools and houses of the job
  // don't count when the type is numbered.
  const addresses = await custcon.get({ rp: jobNumber, type1: 'Addresses', isDSPNot: 'Y' });
  // The stored types are translated before the comparison, since the Type field works with
  // translated texts too. A stored type in another language than the new one would not be
  // recognized as a duplicate.
  const existingTypes = addresses.map(({ cctype: existingType }) => ({ cctype: getText(existingType) }));
  // The derived values have to follow the spread, or the type without its number would overwrite
  // the numbered one.
  return { ...newAddress, cctype: custcon.nextType(type, existingTypes), ccfullname: displayNameOf(newAddress) };
}

export async function addJobAddress(jobNumber: string): Promise<void> {
  const answer = await dynamicModal.open<Contact>({
    title: 'Add',
    table: 'Custcon',
    item: { rpidnumber: jobNumber, ccisdsp: 'N', cctype1: 'Addresses' },
    draftKey: jobNumber,
    values: newAddressFields,
    preSave: completeNewAddress,
    // A new address has no older version to compare with, so no changed values are passed here.
    getDependentRows: (contact) => custcon.createJobChanges(contact),
  });
  // Without an answer nothing has been saved, and the current job can stay as it is.
  if (answer) await reloadCurrentJob();
}

/** Only the columns that the user has edited are copied to the job, because the others may be newer there. */
export async function editContact(item: Contact): Promise<void> {
  const answer = await dynamicModal.open<Contact>({
    title: 'Edit',
    table: 'Custcon',
    item,
    values: existingContactFields,
    preSave(row, _openedContact, changedColumns) {
      // The full name is rebuilt only if a part of the name was edited. After any other edit the
      // stored full name stays, even if it differs from what displayNameOf would return.
      const hasNewName = changedColumns.some(isNameColumn);
      return hasNewName ? { ...row, ccfullname: displayNameOf(row) } : row;
    },
    getDependentRows: (contact, changedColumns) => {
      // If only the suburb was changed to "Bath", this gives { ccsuburb: 'Bath' }, and the other
      // address columns of the job aren't touched.
      const changedValues = Object.fromEntries(changedColumns.map((column) => [column, contact[column]]));
      return custcon.createJobChanges(contact, changedValues);
    },
  });
  if (answer) await reloadCurrentJob();
}
