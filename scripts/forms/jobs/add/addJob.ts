import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import type { Job } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { getBuffer, getParameter, getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { areaField, branchField, codeLookup, countryFields, jobTypeField, required } from '../fields';
import {
  countryInAddress,
  createJobRows,
  type EnteredJob,
  nextTemporaryNumber,
  saveLastTemporaryNumber,
} from './newJob';

/**
 * The number must not belong to another job on this device, because the addresses and the survey refer to their job by
 * the number. If the other job isn't on this device, the server refuses the number later.
 */
export async function validateJobNumber({ rnumber = '' }: EnteredJob) {
  const number = rnumber.trim();
  if (!number) return { result: false, msg: translate('%1 is required', translate('Number')) };
  const jobs = await removal.get([{ name: 'rnumber', op: 'lk', val: number }], { fields: ['tableID'] });
  return { result: !jobs.length, msg: translate('%1 %2 is already being used.', [translate('Number'), number]) };
}

const referralLookup = codeLookup<Job>('Promos', {
  func({ row: { ccomments: comment }, value }, form) {
    if (comment && !form.get('rrefercomments')) form.set('rrefercomments', comment);
    return value;
  },
});

const createFields = (): Fields<Job> => [
  { group: 'Client', text: 'Name', value: 'rlast', desc: 'Last Name or Company Name', ...required },
  { text: 'Title', value: 'rtitle', ...codeLookup('Title') },
  { text: 'First Name', value: 'rfirst' },
  { text: 'Phone', value: 'rfphone', ...areaField('4em') },
  { text: 'Mobile', value: 'rfmobile', type: 'tel' },
  { text: 'Email', value: 'remail', type: 'email' },

  { group: 'Origin', text: 'Line 1', value: 'rfadd1' },
  { text: 'Line 2', value: 'rfadd2' },
  { text: 'Suburb', value: 'rfsub', desc: 'Suburb, State', ...required },
  ...countryFields<Job>('rfcountry', 'rfcountrycode'),
  { text: 'Post', value: 'rfpost' },

  { group: 'Destination', text: 'Name', value: 'rtname' },
  { text: 'Line 1', value: 'rtadd1' },
  { text: 'Line 2', value: 'rtadd2' },
  { text: 'Suburb', value: 'rtsub', desc: 'Suburb, State', ...required },
  ...countryFields<Job>('rtcountry', 'rtcountrycode'),
  { text: 'Post', value: 'rtpost' },

  {
    group: 'Details',
    text: 'Number',
    value: 'rnumber',
    desc: 'Job Number',
    disabled: true,
    enableable: true,
    validate: { req: true, func: validateJobNumber },
  },
  { text: 'Branch', value: 'rbrch', ...branchField() },
  { text: 'Type', value: 'rtype', ...jobTypeField() },
  { text: 'Status', value: 'rstatus', ...codeLookup('Status'), ...required },
  { text: 'Sales Rep', value: 'rsalesrep', desc: 'Sales Rep Initials', ...codeLookup('Payemp') },
  { text: 'Referral', value: 'rreferral', ...referralLookup },
  // The app doesn't use the name `dynRefComments` yet. Keep it.
  { text: 'Comments', value: 'rrefercomments', nameOverride: 'dynRefComments' },
  { text: 'Survey Date', value: 'rsminspection', type: 'date' },
  { text: 'Survey Time', value: 'rsmtime', type: 'time' },
];

function createDefaults(jobNumber: string): EnteredJob {
  const companyCountryCode = getParameter('Country');
  const companyCountry = getBuffer('Country', companyCountryCode).record.cdesc;
  const addressOfUser = bb.get('mapAddressString');
  const country = countryInAddress(addressOfUser) || companyCountry || 'Australia';
  const [defaultStatus] = getSetting('JobAddStatus').value.split(';');
  return {
    rnumber: jobNumber,
    rnum: jobNumber,
    rfcountry: country,
    rtcountry: country,
    rfcountrycode: companyCountryCode,
    rtcountrycode: companyCountryCode,
    rbrch: current.user.cbranch,
    rsalesrep: current.user.ccode,
    rstatus: defaultStatus || 'W', // "W" means won
  };
}

/** Returns the number of the job, or undefined if the user cancels. */
export async function addJob(): Promise<string | undefined> {
  const newJobs = await currentVisit().throwIfEnded(removal.getNewJobs());
  const temporaryNumber = nextTemporaryNumber(newJobs);
  const answer = await dynamicModal.open<Job>({
    title: 'Add Job',
    table: 'Removal',
    item: createDefaults(temporaryNumber),
    draftKey: 'new',
    values: createFields(),
    saveOverride(row) {
      if (row.rnumber?.trim() === temporaryNumber) saveLastTemporaryNumber(temporaryNumber);
      return database.saveAll(createJobRows(row, current.user.ccode));
    },
  });
  return answer?.row.rnumber?.trim();
}
