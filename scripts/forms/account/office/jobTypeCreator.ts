import { postDirectly } from '#core/sync/requests/sendDirectly';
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
import type { JobRow } from '#session/rows';
import { varcheck } from '#values/varcheck';
import { accountState } from '../accountList';
import { createMoveChargesRequest, type JobTypeFormValues } from './jobTypeRequest';
import { ensureServerJobNumber } from './refreshCharges';

const selectFrom = (filter: string, options = {}) =>
  ({ disabled: true, lookup: { filter, column: 'ccode', ...options } }) as const;

const createFields = (): Fields<JobTypeFormValues> => [
  {
    text: 'Job Type',
    value: 'jtcJobType',
    group: 'Charges',
    validate: { req: true },
    ...selectFrom('TYPE OF JOB', { multiple: true, appendType: ',' }),
  },
  { text: 'Branch', value: 'jtcBranch', validate: { req: true }, ...selectFrom('Branch') },
  { text: 'Volume', value: 'jtcVolume', type: 'number', convert: 'volume', step: '0.01' },
  { text: 'Net Weight', value: 'jtcNetWeight', type: 'number' },
  { text: 'Date', value: 'jtcDate', type: 'date' },
  { text: 'Hours', value: 'jtcHours', type: 'number' },
  { text: 'Assigned', value: 'jtcAssigned', ...selectFrom('Payemp') }, // an employee
  { text: 'Service', value: 'jtcService', ...selectFrom('Im Service', { line: 'cdesc' }) },
  { text: 'Dest Type', value: 'jtcDestType', ...selectFrom('Int Type', { line: 'ccode' }) },
  { text: 'Origin', value: 'jtcOrigin' },
  { text: 'Origin Distance', value: 'jtcOriginDistance', type: 'number' },
  { text: 'Origin Port', value: 'jtcOriginPort' },
  { text: 'Destination', value: 'jtcDestination' },
  { text: 'Destination Distance', value: 'jtcDestinationDistance', type: 'number' },
  { text: 'Destination Port', value: 'jtcDestinationPort' },
  { text: 'Combine as Single Option', value: 'jtcCombine', ...selectFrom('YesNo', { line: 'ccode' }) },
];

const getDefaultEntries = (job: JobRow): Partial<JobTypeFormValues> => ({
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
  jtcVolume: varcheck.isNum(job.rmeters) ? job.rmeters : '0', // some companies enter a text as the volume
  jtcNetWeight: getSetting('PreferredWeightDisplay').check('disabled') ? '' : measures.userMeasure(job, 'removal'),
});

/**
 * The user selects types of job, such as a local move. The server calculates their charges and adds them to the account
 * of the job. Then the app downloads the charges.
 */
export async function addJTC(): Promise<void> {
  const job = current.removal;
  // The results of the requests that the server has received. If only the following download fails, the user saves the
  // form again. The same request must not be sent again then, because the server would add all charges twice.
  const resultsByRequest = new Map<string, SyncResult>();
  async function requestCharges(entries: Partial<JobTypeFormValues>): Promise<unknown> {
    // Send a new invoice first. Otherwise the server would create a second one for the calculated charges.
    const hasNewInvoice = accountState.invoices.some(({ ciinv: invoiceKey }) => isTemporaryInvoiceId(invoiceKey));
    const isSent = !hasNewInvoice || (await syncAndShowError({ userDriven: true, rp: job.rnumber })).outcome === 'done';
    const jobNumber = isSent && (await ensureServerJobNumber(job.rnumber));
    if (!jobNumber) return DO_NOT_CLOSE;
    const request = createMoveChargesRequest(jobNumber, entries);
    const requestKey = JSON.stringify(request);
    if (!checkNetwork()) return DO_NOT_CLOSE;
    const result =
      resultsByRequest.get(requestKey) ?? (await postDirectly(parse.create({ JobType: {} }, { JobType: request })));
    if (result.outcome === 'refused') {
      showSyncError(result, 'An error has occurred. Please try again later.');
      return DO_NOT_CLOSE;
    }
    resultsByRequest.set(requestKey, result);
    // `rpidnumber` requests the job, because a sync only includes today's jobs by default.
    const fetchResult = await syncAndShowError({ userDriven: true, rp: jobNumber, rpidnumber: jobNumber });
    if (fetchResult.outcome !== 'done') return DO_NOT_CLOSE;
    if (result.outcome === 'unanswered')
      void message.alert(addReason('', result, RESULT_UNKNOWN_TEXT), { title: 'Job Type Creator' });
    return setCurrentRemoval(jobNumber);
  }

  await dynamicModal.open<JobTypeFormValues>({
    title: 'Job Type Creator',
    item: getDefaultEntries(job),
    draftKey: job.rnumber,
    values: createFields(),
    saveOverride: (entries) => spinner.showDuring(() => requestCharges(entries)),
  });
}
