import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import type { Custcon } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { custcon, displayNameOf, isNameColumn } from '#records/jobs/custcon';
import { getText } from '#session/language/translation';
import { accessField, areaField, codeLookup, countryFields, required } from '../fields';

/** For fields that can't be changed, and that are hidden until the user unfolds their group. */
const hiddenDetail = { disabled: true, groupClass: 'hideable detailsHide' } as const;

/** The fields of the form for a new address. */
const addFields: Fields<Custcon> = [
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
  ...countryFields<Custcon>('cccountry', 'countrycode'),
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
  { text: 'Is DSP', value: 'ccisdsp', ...hiddenDetail },
];

/** The fields of the form for an existing address. Its type can't be changed. */
const editFields: Fields<Custcon> = [
  { group: 'Address', text: 'Type', value: 'cctype', desc: 'Address Type', getText: true, disabled: true, ...required },
  { text: 'Title', value: 'cctitle', desc: 'Title', ...codeLookup('Title') },
  { text: 'First Name', value: 'ccfirst', desc: 'First Name' },
  { text: 'Last Name', value: 'ccname', desc: 'last Name' },
  { text: 'Line 1', value: 'ccadd1', desc: 'Address Line 1' },
  { text: 'Line 2', value: 'ccadd2', desc: 'Address Line 2' },
  { text: 'Suburb', value: 'ccsuburb', desc: 'Suburb, State', ...required },
  ...countryFields<Custcon>('cccountry', 'countrycode', { desc: 'Country' }),
  { text: 'Post', value: 'ccpost', desc: 'Post Code' },
  { text: 'Access', value: 'ccaccess', desc: 'Access Details', ...accessField('3em') },
  { text: 'Contact Name', value: 'cccontact', desc: 'Contact Details' },
  { text: 'Contact (Work)', value: 'ccwork', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Contact (Home)', value: 'cchome', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Contact (Mobile)', value: 'ccmobile', desc: 'Contact Details', ...areaField('5em') },
  { text: 'Email', value: 'ccemail', desc: 'Email Address', type: 'email' },
];

/**
 * Adds a number to the type of a new address if the job has an address of this type already. The second "Uplift"
 * becomes "Uplift 2", because it would otherwise replace the origin of the job.
 */
async function addTypeNumber(row: Partial<Custcon>): Promise<Partial<Custcon>> {
  const addresses = await custcon.get({ rp: row.rpidnumber, type1: 'Addresses', isDSPNot: 'Y' });
  const types = addresses.map(({ cctype }) => ({ cctype: getText(cctype) }));
  return { ...row, cctype: custcon.nextType(row.cctype ?? '', types), ccfullname: displayNameOf(row) };
}

/**
 * Opens the form for a new address of a job. A new origin or destination also changes the address in the job itself.
 */
export async function addContact(rpidnumber: string): Promise<void> {
  const answer = await dynamicModal.open<Custcon>({
    title: 'Add',
    table: 'Custcon',
    item: { rpidnumber, ccisdsp: 'N', cctype1: 'Addresses' },
    draftKey: rpidnumber,
    values: addFields,
    preSave: addTypeNumber,
    getDependentRows: (contact) => custcon.createJobChanges(contact),
  });
  if (answer) await reloadCurrentRemoval();
}

/**
 * Opens the form with a contact. If it is the origin or the destination, the address in the job itself changes, too,
 * but only in the columns that the user has edited, because the rest of the job's address may be newer.
 */
export async function editContact(item: Custcon): Promise<void> {
  const answer = await dynamicModal.open<Custcon>({
    title: 'Edit',
    table: 'Custcon',
    item,
    values: editFields,
    preSave: (row, _, changedColumns) =>
      changedColumns.some(isNameColumn) ? { ...row, ccfullname: displayNameOf(row) } : row,
    getDependentRows: (contact, changedColumns) => {
      const changedValues = Object.fromEntries(changedColumns.map((column) => [column, contact[column]]));
      return custcon.createJobChanges(contact, changedValues);
    },
  });
  if (answer) await reloadCurrentRemoval();
}
