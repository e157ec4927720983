import { postDirectly } from '#core/sync/requests/manual';
import { addReason, RESULT_UNKNOWN_TEXT, showSyncError, syncAndShowError } from '#core/sync/requests/syncDialogs';
import type { SyncResult } from '#core/sync/sync';
import { DO_NOT_CLOSE, dynamicModal, type Fields } from '#core/toolkit/editor/dynamicModal';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { parse } from '#database/map/parse';
import { isTemporaryInvoiceId } from '#records/account/custinvh';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { getSetting, isParameterOn } from '#session/codes';
import { current } from '#session/current';
import { measures } from '#session/formats/measures';
import type { RemovalRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { account } from '../accountList';
import { createJobTypeRequest, type JobTypeEntries } from './jobTypeRequest';
import { ensureOfficeNumber } from './refreshCharges';

const from = (filter: string, more = {}) => ({ disabled: true, lookup: { filter, column: 'ccode', ...more } }) as const;

const values = (): Fields<JobTypeEntries> => [
  {
    text: 'Job Type',
    value: 'jtcJobType',
    group: 'Charges',
    validate: { req: true },
    ...from('TYPE OF JOB', { multiple: true, appendType: ',' }),
  },
  { text: 'Branch', value: 'jtcBranch', validate: { req: true }, ...from('Branch') },
  { text: 'Volume', value: 'jtcVolume', type: 'number', convert: 'volume', step: '0.01' },
  { text: 'Net Weight', value: 'jtcNetWeight', type: 'number' },
  { text: 'Date', value: 'jtcDate', type: 'date' },
  { text: 'Hours', value: 'jtcHours', type: 'number' },
  { text: 'Assigned', value: 'jtcAssigned', ...from('Payemp') },
  { text: 'Service', value: 'jtcService', ...from('Im Service', { line: 'cdesc' }) },
  { text: 'Dest Type', value: 'jtcDestType', ...from('Int Type', { line: 'ccode' }) },
  { text: 'Origin', value: 'jtcOrigin' },
  { text: 'Origin Distance', value: 'jtcOriginDistance', type: 'number' },
  { text: 'Origin Port', value: 'jtcOriginPort' },
  { text: 'Destination', value: 'jtcDestination' },
  { text: 'Destination Distance', value: 'jtcDestinationDistance', type: 'number' },
  { text: 'Destination Port', value: 'jtcDestinationPort' },
  { text: 'Combine as Single Option', value: 'jtcCombine', ...from('YesNo', { line: 'ccode' }) },
];

const defaultsOf = (job: RemovalRow): Partial<JobTypeEntries> => ({
  jtcBranch: job.rbrch,
  jtcAssigned: job.rsalesrep,
  jtcService: job.rservice,
  jtcOrigin: job.rfcountrycode,
  jtcDestination: job.rtcountrycode,
  jtcOriginPort: job.rportf,
  jtcDestinationPort: job.rport,
  jtcHours: '1',
  jtcDateiso: job.rdtupliftiso || undefined,
  jtcCombine: isParameterOn('JTCCombine') ? 'Yes' : 'No',
  jtcVolume: varcheck.isNum(job.rmeters) ? job.rmeters : '0',
  jtcNetWeight: getSetting('PreferredWeightDisplay').check('disabled') ? '' : measures.userMeasure(job, 'removal'),
});

/** Asks the office to put the charges of some kinds of job on the account, and fetches what it has made of that. */
export async function addJTC(): Promise<void> {
  const job = current.removal;
  // When only the answer or the fetching failed, another Save must not have everything charged twice.
  const posted = new Map<string, SyncResult>();
  async function runJTC(entries: Partial<JobTypeEntries>): Promise<unknown> {
    // The office would open another one for its charges.
    const hasNewInvoice = account.invoices.some(({ ciinv }) => isTemporaryInvoiceId(ciinv));
    const isSent = !hasNewInvoice || (await syncAndShowError({ userDriven: true, rp: job.rnumber })).outcome === 'done';
    const number = isSent && (await ensureOfficeNumber(job.rnumber));
    if (!number) return DO_NOT_CLOSE;
    const request = createJobTypeRequest(number, entries);
    const asked = JSON.stringify(request);
    if (!checkNetwork()) return DO_NOT_CLOSE;
    const answer = posted.get(asked) ?? (await postDirectly(parse.create({ JobType: {} }, { JobType: request })));
    if (answer.outcome === 'refused') {
      showSyncError(answer, 'An error has occurred. Please try again later.');
      return DO_NOT_CLOSE;
    }
    posted.set(asked, answer);
    // Unasked, a sync brings only today's jobs and those whose changes it takes along.
    const fetched = await syncAndShowError({ userDriven: true, rp: number, rpidnumber: number });
    if (fetched.outcome !== 'done') return DO_NOT_CLOSE;
    if (answer.outcome === 'unanswered')
      void message.alert(addReason('', answer, RESULT_UNKNOWN_TEXT), { title: 'Job Type Creator' });
    return setCurrentRemoval(number);
  }

  await dynamicModal.open<JobTypeEntries>({
    title: 'Job Type Creator',
    item: defaultsOf(job),
    draftKey: job.rnumber,
    values: values(),
    saveOverride: (entries) => spinner.showDuring(() => runJTC(entries)),
  });
}
