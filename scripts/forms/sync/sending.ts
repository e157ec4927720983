import { navigate } from '#core/navigation/navigate';
import { FILE_REFUSED_TEXT } from '#core/sync/engine/refusals';
import { PartlyRefusedError } from '#core/sync/requests/oneJob';
import { addReason, showSyncError } from '#core/sync/requests/syncDialogs';
import { type SyncRequest, sync } from '#core/sync/sync';
import { type MessageOptions, message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { event } from '#records/messages/event';
import { getSetting } from '#session/codes';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import type { SyncListGroup, SyncListRow } from './pending';
import { FileSyncError, runWithProgress } from './progressDialog';
import { removeOldJobs } from './removeItems';
import { refreshSyncList, syncListState } from './syncList';
import { addItemKeysToPhotos } from './warnings';

type ThrowIfCancelled = () => void;

const MAX_FILES_WITHOUT_WARNING = 30;

const isInGroup = (group: SyncListGroup) => (row: SyncListRow) => row.synctype === group;
const isFile = isInGroup('ZZFile');
const getPendingJobNumbers = () => syncListState.pending.filter(isInGroup('AAJobs')).map(({ key }) => key);

export const askToContinue = (
  text: string,
  title: string,
  confirmLabel = 'Yes',
  options?: MessageOptions<number>,
): Promise<boolean> => message.askYesNo(text, { title, buttons: [confirmLabel, 'Cancel'], ...options });

/** The question doesn't contain the warnings, because each row has a button that shows its own. */
export const confirmWarnings = async (rows: readonly SyncListRow[]): Promise<boolean> =>
  !rows.some(({ warning }) => warning) ||
  askToContinue('There are warnings in the sync list. Do you wish to continue?', 'Sync warning');

/** The level "3" keeps the event on this device. */
export function logSyncEvent(brief: string, details: string): void {
  event.add({ ...event.wrapper(), level: '3', rep: current.user.ccode, brief, details }).catch(event.err);
}

/** Doesn't send files. */
const sendChanges = (throwIfCancelled: ThrowIfCancelled, options: SyncRequest = {}) => {
  // The office can decide that nothing is received when the user taps on "Send".
  const sendOnly = getSetting('SendOnlyOnSend').value;
  return sync.syncGet({ silent: true, sendOnly, userDriven: true, ...options }, throwIfCancelled);
};

/** After a failure, shows the reason and rejects. */
async function sendPendingFiles(throwIfCancelled: ThrowIfCancelled, onlyJob?: string): Promise<void> {
  const request = { silent: true, sendOnly: getSetting('SendOnlyOnSend').value, fileSync: true, rp: onlyJob };
  const result = await sync.sendFiles(() => sync.sendPendingChanges(request, throwIfCancelled));
  if (result.outcome === 'done') return;
  // If the server has refused files, the user has already been told which ones.
  const isAlreadyShown = result.reason === FILE_REFUSED_TEXT;
  if (!isAlreadyShown) showSyncError(result);
  throw new FileSyncError(result.reason);
}

/** The refused changes stay in the list, and the task continues. */
function ignoreRefusal(error: unknown): void {
  if (!(error instanceof PartlyRefusedError)) throw error;
}

async function sendJobs(jobNumbers: readonly string[], throwIfCancelled: ThrowIfCancelled): Promise<void> {
  for (const jobNumber of jobNumbers) {
    throwIfCancelled();
    await sync.sendOneJob(jobNumber).catch(ignoreRefusal);
  }
  await addItemKeysToPhotos(syncListState.pending);
}

function confirmFileCount(count: number): Promise<boolean> {
  if (count > MAX_FILES_WITHOUT_WARNING) {
    const text = 'You have %1 files to sync.\nThis will take a long time. Are you sure you wish to continue?';
    return askToContinue(text, 'Files Warning', 'Start', { params: count });
  }
  const text = `Tavu will now sync %1 file${count > 1 ? 's' : ''} back to Brantlow. Files include images, reports, signatures and photos. Please do not exit Tavu while syncing is in progress.\n\nPress Start to begin`;
  return askToContinue(text, 'Start Syncing', 'Start', { params: count });
}

async function sendEverything(
  throwIfCancelled: ThrowIfCancelled,
  _getLog: unknown,
  addLine: (line: string) => void,
): Promise<void> {
  await sendJobs(getPendingJobNumbers(), throwIfCancelled);
  await sendChanges(throwIfCancelled).catch(ignoreRefusal);
  const files = (await refreshSyncList()).filter(isFile);
  const hasManyFiles = files.length > MAX_FILES_WITHOUT_WARNING;
  if (!(await confirmWarnings(files))) return;
  if (hasManyFiles && !(await confirmFileCount(files.length))) return;
  try {
    if (files.length) await sendPendingFiles(throwIfCancelled);
  } catch (error) {
    throwIfCancelled();
    // An error with a text was already shown.
    const isAlreadyShown = !!(error as Error).message;
    const text = 'Something went wrong and the sync did not complete. Please try again.';
    if (!isAlreadyShown) void message.alert(text, { title: 'Sync Failed' });
    throw error;
  } finally {
    // This comes last, because jobs with pending changes aren't removed.
    throwIfCancelled();
    const removedJobs = await removeOldJobs();
    if (removedJobs.length) addLine(translate('Removed from this device: %1', removedJobs.join(', ')));
  }
}

async function sendFilesOnly(): Promise<unknown> {
  const files = syncListState.pending.filter(isFile);
  const costWarning =
    'You are currently not connected to WiFi. Syncing files when not on WiFi may incur additional data charges from your provider.\n\nAre you sure you want to continue?';
  if (!(await confirmWarnings(files))) return;
  // On an iPhone, the type of the network is unknown.
  const isFree = ['wifi', 'unknown'].includes(navigate.getConnection());
  if (!isFree && !(await askToContinue(costWarning, 'WiFi Unavailable'))) return;
  if (!(await confirmFileCount(files.length))) return;
  return runWithProgress({
    mode: 'Send',
    logDescription: 'Type: Files',
    shouldSend: isFile,
    run: (throwIfCancelled) => sendPendingFiles(throwIfCancelled),
  });
}

const createGroupSender = (syncOnly: SyncRequest['syncOnly'], group: SyncListGroup) => () =>
  runWithProgress({
    mode: 'Send',
    logDescription: `Type: ${syncOnly}`,
    shouldSend: isInGroup(group),
    run: (throwIfCancelled) => sendChanges(throwIfCancelled, { syncOnly }),
  });

export const sendChoices = {
  'Send All': () =>
    runWithProgress({ mode: 'Send', logDescription: 'Type: Send All', shouldSend: () => true, run: sendEverything }),
  'Send Jobs Only': () =>
    runWithProgress({
      mode: 'Send',
      logDescription: `Type: Send Jobs only, RPs: ${getPendingJobNumbers().join(' ')}`,
      shouldSend: isInGroup('AAJobs'),
      shouldSkipFinalSync: true,
      run: (throwIfCancelled) => sendJobs(getPendingJobNumbers(), throwIfCancelled),
    }),
  'Send Codes Only': createGroupSender('Code', 'AACode'),
  'Send Resources Only': createGroupSender('Remcost', 'AARemcost'),
  'Send Daily Only': createGroupSender('Daily', 'AADay'),
  'Send Files Only': sendFilesOnly,
};

const groupNamesInQuestions: Partial<Record<SyncListGroup, string>> = {
  AADay: 'Daily Item',
  AARemcost: 'Resource Item',
  AACode: 'Code Item',
};

type RowToSend = Pick<SyncListRow, 'synctype' | 'key'> & Partial<SyncListRow>;

/** Sends the changes of a job, a day or a code. */
export async function sendJob({ synctype: group, key, title = key }: RowToSend): Promise<void> {
  const type = groupNamesInQuestions[group] ?? 'Job';
  const withFiles = getSetting('AutoSyncFiles').value === 'Yes';
  // While a new job is being sent, the server replaces its temporary number.
  const isOfThisJob = (jobNumber?: string) => jobNumber === latestJobNumber(key);
  if (!(await navigate.checkConnection())) return;
  const question = `Do you wish to send the changes on this ${type}?`;
  if (!(await askToContinue(question, `Send ${type}?`, 'Yes', { subject: title }))) return;
  const isComplete = await runWithProgress({
    mode: 'Send',
    logDescription: `Type: ${type}, RP: ${key}`,
    shouldSend(row) {
      // The subtitle of a file is the number of its job.
      if (isFile(row)) return withFiles && isOfThisJob(row.subtitle);
      return row.synctype === group && isOfThisJob(row.key);
    },
    async run(throwIfCancelled) {
      await sendJobs([key], throwIfCancelled);
      if (withFiles) await sendPendingFiles(throwIfCancelled, key);
    },
  });
  if (isComplete)
    await message.alert(`The ${type} has been synced back to Brantlow.`, { title: `${type} Synced Complete` });
}

async function sendFileOfRow({ key: fileId }: SyncListRow): Promise<void> {
  // Read the entries of the change log before the upload. If the user changes the file during the upload, this adds a
  // new entry, which must not be removed.
  const conditions = [
    { name: 'stable', op: 'eq', val: 'File' },
    { name: 'sid', op: 'key', val: fileId },
  ] as const;
  const entries = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  await sync.newSyncID();
  const result = await sync.sendFileRow(fileId);
  const isSent = result.outcome === 'done';
  logSyncEvent(isSent ? 'Send File' : 'Send File Failed', `Number: ${fileId}`);
  if (!isSent) throw new Error(addReason('The File could not be sent at this time. Please try again later.', result));
  await database.del('Sync', { tidList: entries.map(({ tableID }) => tableID) });
}

async function sendOneFile(row: SyncListRow): Promise<void> {
  if (!(await navigate.checkConnection())) return;
  const isConfirmed = await askToContinue('Do you wish to send the file back to Brantlow?', 'Send File?', 'Yes', {
    subject: row.title,
  });
  if (!isConfirmed) return;
  const isComplete = await runWithProgress({
    mode: 'Send',
    logDescription: `Type: Send File, ID: ${row.key}`,
    shouldSend: (other) => isFile(other) && other.key === row.key,
    run: (throwIfCancelled) =>
      sendFileOfRow(row).catch((error: Error) => {
        throwIfCancelled();
        void message.alert(error.message, { title: 'Send File Failed' });
        throw new FileSyncError(error.message);
      }),
  });
  if (isComplete) await message.alert('The File has been synced back to Brantlow.', { title: 'File Synced Complete' });
}

export async function sendRow(row: SyncListRow): Promise<void> {
  const confirmLabel = isFile(row) ? 'Sync File' : 'Sync Job';
  const isConfirmed = !row.warning || (await askToContinue(row.warning, 'Sync warning', confirmLabel));
  if (!isConfirmed) return;
  await (isFile(row) ? sendOneFile(row) : sendJob(row));
}
