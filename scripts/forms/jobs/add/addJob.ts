import { dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { currentVisit } from '#core/view/pages/visit';
import { database } from '#database/database';
import type { Removal } from '#database/rows';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { getBuffer, getParameter, getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { area, branch, codeLookup, countryFields, jobType, required } from '../fields';
import {
  countryInAddress,
  createJobRows,
  type EnteredJob,
  nextTemporaryNumber,
  saveLastTemporaryNumber,
} from './newJob';

/** Under another job's number, the new addresses and the survey would be that job's. Of jobs elsewhere, the office says so. */
export async function validateJobNumber({ rnumber = '' }: EnteredJob) {
  const number = rnumber.trim();
  if (!number) return { result: false, msg: translate('%1 is required', translate('Number')) };
  const jobs = await removal.get([{ name: 'rnumber', op: 'lk', val: number }], { fields: ['tableID'] });
  return { result: !jobs.length, msg: translate('%1 %2 is already being used.', [translate('Number'), number]) };
}

const referral = codeLookup<Removal>('Promos', {
  func({ row, value }, form) {
    if (row.ccomments && !form.get('rrefercomments')) form.set('rrefercomments', row.ccomments);
    return value;
  },
});

const fields = (): Fields<Removal> => [
  { group: 'Client', text: 'Name', value: 'rlast', desc: 'Last Name or Company Name', ...required },
  { text: 'Title', value: 'rtitle', ...codeLookup('Title') },
  { text: 'First Name', value: 'rfirst' },
  { text: 'Phone', value: 'rfphone', ...area('4em') },
  { text: 'Mobile', value: 'rfmobile', type: 'tel' },
  { text: 'Email', value: 'remail', type: 'email' },

  { group: 'Origin', text: 'Line 1', value: 'rfadd1' },
  { text: 'Line 2', value: 'rfadd2' },
  { text: 'Suburb', value: 'rfsub', desc: 'Suburb, State', ...required },
  ...countryFields<Removal>('rfcountry', 'rfcountrycode'),
  { text: 'Post', value: 'rfpost' },

  { group: 'Destination', text: 'Name', value: 'rtname' },
  { text: 'Line 1', value: 'rtadd1' },
  { text: 'Line 2', value: 'rtadd2' },
  { text: 'Suburb', value: 'rtsub', desc: 'Suburb, State', ...required },
  ...countryFields<Removal>('rtcountry', 'rtcountrycode'),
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
  { text: 'Branch', value: 'rbrch', ...branch() },
  { text: 'Type', value: 'rtype', ...jobType() },
  { text: 'Status', value: 'rstatus', ...codeLookup('Status'), ...required },
  { text: 'Sales Rep', value: 'rsalesrep', desc: 'Sales Rep Initials', ...codeLookup('Payemp') },
  { text: 'Referral', value: 'rreferral', ...referral },
  { text: 'Comments', value: 'rrefercomments', nameOverride: 'dynRefComments' },
  { text: 'Survey Date', value: 'rsminspection', type: 'date' },
  { text: 'Survey Time', value: 'rsmtime', type: 'time' },
];

function proposal(rnumber: string): EnteredJob {
  const home = getParameter('Country');
  const name = countryInAddress(bb.get('mapAddressString')) || getBuffer('Country', home).record.cdesc || 'Australia';
  return {
    rnumber,
    rnum: rnumber,
    rfcountry: name,
    rtcountry: name,
    rfcountrycode: home,
    rtcountrycode: home,
    rbrch: current.user.cbranch,
    rsalesrep: current.user.ccode,
    rstatus: getSetting('JobAddStatus').value.split(';')[0] || 'W',
  };
}

/** Lets the user enter a job, and stores it whole or not at all. Answers its number; nothing for a cancel. */
export async function addJob(): Promise<string | undefined> {
  const used = await currentVisit().throwIfEnded(removal.getNewJobs());
  const number = nextTemporaryNumber(used);
  const answer = await dynamicModal.open<Removal>({
    title: 'Add Job',
    table: 'Removal',
    item: proposal(number),
    draftKey: 'new',
    values: fields(),
    saveOverride(row) {
      if (row.rnumber?.trim() === number) saveLastTemporaryNumber(number);
      return database.saveAll(createJobRows(row, current.user.ccode));
    },
  });
  return answer?.row.rnumber?.trim();
}
