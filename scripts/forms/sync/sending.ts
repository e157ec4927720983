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

type GoOn = () => void;
type Say = (line: string) => void;

const MAX_FILES_WARNING = 30;

const isOf = (type: SyncListGroup) => (row: SyncListRow) => row.synctype === type;
const isFile = isOf('ZZFile');
const waitingJobs = () => syncListState.pending.filter(isOf('AAJobs')).map(({ key }) => key);

export const askToContinue = (
  text: string,
  title: string,
  yes = 'Yes',
  more?: MessageOptions<number>,
): Promise<boolean> => message.askYesNo(text, { title, buttons: [yes, 'Cancel'], ...more });

/** What a warning says, its row's own button tells. */
export const confirmWarnings = async (rows: readonly SyncListRow[]): Promise<boolean> =>
  !rows.some(({ warning }) => warning) ||
  askToContinue('There are warnings in the sync list. Do you wish to continue?', 'Sync warning');

export function logSyncEvent(brief: string, details: string): void {
  event.add({ ...event.wrapper(), level: '3', rep: current.user.ccode, brief, details }).catch(event.err);
}

const sendChanges = (goOn: GoOn, more: SyncRequest = {}) =>
  sync.syncGet({ silent: true, sendOnly: getSetting('SendOnlyOnSend').value, userDriven: true, ...more }, goOn);

async function sendFileSeries(goOn: GoOn, rp?: string): Promise<void> {
  const request = { silent: true, sendOnly: getSetting('SendOnlyOnSend').value, fileSync: true, rp };
  const answer = await sync.sendFiles(() => sync.sendPendingChanges(request, goOn));
  if (answer.outcome === 'done') return;
  // Which files the office has refused has been said.
  if (answer.reason !== FILE_REFUSED_TEXT) showSyncError(answer);
  throw new FileSyncError(answer.reason);
}

/** What the office refuses stays in the list, and holds up nothing else. */
function passRefusal(error: unknown): void {
  if (!(error instanceof PartlyRefusedError)) throw error;
}

async function sendJobs(jobs: readonly string[], goOn: GoOn): Promise<void> {
  for (const job of jobs) {
    goOn();
    await sync.sendOneJob(job).catch(passRefusal);
  }
  await addItemKeysToPhotos(syncListState.pending);
}

function startsFiles(count: number): Promise<boolean> {
  if (count > MAX_FILES_WARNING) {
    const text = 'You have %1 files to sync.\nThis will take a long time. Are you sure you wish to continue?';
    return askToContinue(text, 'Files Warning', 'Start', { params: count });
  }
  const text = `Tavu will now sync %1 file${count > 1 ? 's' : ''} back to Brantlow. Files include images, reports, signatures and photos. Please do not exit Tavu while syncing is in progress.\n\nPress Start to begin`;
  return askToContinue(text, 'Start Syncing', 'Start', { params: count });
}

async function sendEverything(goOn: GoOn, _log: unknown, say: Say): Promise<void> {
  await sendJobs(waitingJobs(), goOn);
  await sendChanges(goOn).catch(passRefusal);
  const files = (await refreshSyncList()).filter(isFile);
  if (!(await confirmWarnings(files)) || (files.length > MAX_FILES_WARNING && !(await startsFiles(files.length))))
    return;
  try {
    if (files.length) await sendFileSeries(goOn);
  } catch (error) {
    goOn();
    // The office's own words, if it had any, are on the screen already.
    const text = 'Something went wrong and the sync did not complete. Please try again.';
    if (!(error as Error).message) void message.alert(text, { title: 'Sync Failed' });
    throw error;
  } finally {
    // What still waits keeps its job here.
    goOn();
    const removed = await removeOldJobs();
    if (removed.length) say(translate('Removed from this device: %1', removed.join(', ')));
  }
}

async function sendFilesOnly(): Promise<unknown> {
  const files = syncListState.pending.filter(isFile);
  const costs =
    'You are currently not connected to WiFi. Syncing files when not on WiFi may incur additional data charges from your provider.\n\nAre you sure you want to continue?';
  if (!(await confirmWarnings(files))) return;
  // An iPhone can't name its network.
  const isFree = ['wifi', 'unknown'].includes(navigate.getConnection());
  if (!isFree && !(await askToContinue(costs, 'WiFi Unavailable'))) return;
  if (!(await startsFiles(files.length))) return;
  return runWithProgress({
    mode: 'Send',
    params: 'Type: Files',
    shouldSend: isFile,
    run: (goOn) => sendFileSeries(goOn),
  });
}

const sendGroup = (syncOnly: SyncRequest['syncOnly'], type: SyncListGroup) => () =>
  runWithProgress({
    mode: 'Send',
    params: `Type: ${syncOnly}`,
    shouldSend: isOf(type),
    run: (goOn) => sendChanges(goOn, { syncOnly }),
  });

/** The answers to the Send button. */
export const sendChoices = {
  'Send All': () =>
    runWithProgress({ mode: 'Send', params: 'Type: Send All', shouldSend: () => true, run: sendEverything }),
  'Send Jobs Only': () =>
    runWithProgress({
      mode: 'Send',
      params: `Type: Send Jobs only, RPs: ${waitingJobs().join(' ')}`,
      shouldSend: isOf('AAJobs'),
      shouldSkipFinalSync: true,
      run: (goOn) => sendJobs(waitingJobs(), goOn),
    }),
  'Send Codes Only': sendGroup('Code', 'AACode'),
  'Send Resources Only': sendGroup('Remcost', 'AARemcost'),
  'Send Daily Only': sendGroup('Daily', 'AADay'),
  'Send Files Only': sendFilesOnly,
};

const itemTypes: Partial<Record<SyncListGroup, string>> = {
  AADay: 'Daily Item',
  AARemcost: 'Resource Item',
  AACode: 'Code Item',
};

type Named = Pick<SyncListRow, 'synctype' | 'key'> & Partial<SyncListRow>;

/** Sends what waits under one key: a job, a day, a resource or a code. */
export async function sendJob({ synctype, key, title = key }: Named): Promise<void> {
  const type = itemTypes[synctype] ?? 'Job';
  const withFiles = getSetting('AutoSyncFiles').value === 'Yes';
  // A new job gets the office's number on the way.
  const isOwn = (other?: string) => other === latestJobNumber(key);
  if (!(await navigate.checkConnection())) return;
  if (
    !(await askToContinue(`Do you wish to send the changes on this ${type}?`, `Send ${type}?`, 'Yes', {
      subject: title,
    }))
  )
    return;
  const isComplete = await runWithProgress({
    mode: 'Send',
    params: `Type: ${type}, RP: ${key}`,
    shouldSend: (row) => (isFile(row) ? withFiles && isOwn(row.subtitle) : row.synctype === synctype && isOwn(row.key)),
    async run(goOn) {
      await sendJobs([key], goOn);
      if (withFiles) await sendFileSeries(goOn, key);
    },
  });
  if (isComplete)
    await message.alert(`The ${type} has been synced back to Brantlow.`, { title: `${type} Synced Complete` });
}

async function deliverFile({ key }: SyncListRow): Promise<void> {
  // A change that is made while the file travels has yet to go.
  const conditions = [
    { name: 'stable', op: 'eq', val: 'File' },
    { name: 'sid', op: 'key', val: key },
  ] as const;
  const entries = await database.q({ table: 'Sync', fields: ['tableID'], conditions });
  await sync.newSyncID();
  const answer = await sync.sendFileRow(key);
  const isSent = answer.outcome === 'done';
  logSyncEvent(isSent ? 'Send File' : 'Send File Failed', `Number: ${key}`);
  if (!isSent) throw new Error(addReason('The File could not be sent at this time. Please try again later.', answer));
  await database.del('Sync', { tidList: entries.map(({ tableID }) => tableID) });
}

async function sendOneFile(row: SyncListRow): Promise<void> {
  if (!(await navigate.checkConnection())) return;
  if (
    !(await askToContinue('Do you wish to send the file back to Brantlow?', 'Send File?', 'Yes', {
      subject: row.title,
    }))
  )
    return;
  const isComplete = await runWithProgress({
    mode: 'Send',
    params: `Type: Send File, ID: ${row.key}`,
    shouldSend: (other) => isFile(other) && other.key === row.key,
    run: (goOn) =>
      deliverFile(row).catch((error: Error) => {
        goOn();
        void message.alert(error.message, { title: 'Send File Failed' });
        throw new FileSyncError(error.message);
      }),
  });
  if (isComplete) await message.alert('The File has been synced back to Brantlow.', { title: 'File Synced Complete' });
}

/** The arrow of a row. */
export async function sendRow(row: SyncListRow): Promise<void> {
  if (row.warning && !(await askToContinue(row.warning, 'Sync warning', isFile(row) ? 'Sync File' : 'Sync Job')))
    return;
  await (isFile(row) ? sendOneFile(row) : sendJob(row));
}
