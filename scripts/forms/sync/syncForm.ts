import { openMenuTarget } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import type { PageEvent } from '#core/view/pages/page';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { dates } from '#session/formats/dates';
import type { SyncListGroup, SyncListRow } from './pending';
import { runWithProgress } from './progressDialog';
import { confirmWarnings, logSyncEvent, sendChoices, sendJob } from './sending';
import { readVisibleJobNumbers, refreshSyncList, syncListState, syncRows } from './syncList';

const DEFAULT_DAYS = 3;

/** The dates and the job number for "Receive", and whether the page has a button to log out. */
export const syncFormState = createState({ start: '', end: '', number: '', allowAbandon: false });

/** The filters for the list of the sync page. The first one has no group, and shows all rows. */
const groupFilters: { text: string; label: string; shownGroup?: SyncListGroup }[] = [
  { text: 'Show All', label: 'All Types' },
  { text: 'Show Jobs Only', label: 'Jobs Only', shownGroup: 'AAJobs' },
  { text: 'Show Codes Only', label: 'Code Only', shownGroup: 'AACode' },
  { text: 'Show Resources Only', label: 'Resource Only', shownGroup: 'AARemcost' },
  { text: 'Show Daily Only', label: 'Daily Only', shownGroup: 'AADay' },
  { text: 'Show Files Only', label: 'Files Only', shownGroup: 'ZZFile' },
];

async function chooseGroupFilter(): Promise<void> {
  const filter = await showActionSheet(groupFilters);
  if (!filter) return;
  syncListState.groupFilter = filter.shownGroup;
  await refreshSyncList();
}

/** Returns whether the server can be reached. If not, shows the reason. */
async function checkConnection(): Promise<boolean> {
  if (navigate.getConnection() !== 'none') return navigate.checkConnection();
  void message.alert('Please connect to the internet to sync.', { title: 'No Internet Connection' });
  return false;
}

/**
 * Downloads the jobs with appointments in the selected period, or the job with the entered number, while a dialog shows
 * the progress. Afterwards, the list shows the new jobs.
 */
async function receiveClick(): Promise<void> {
  if (!(await checkConnection())) return;
  const number = syncFormState.number.trim();
  const today = dates.toIso();
  // Sort the dates. If the user has only changed one of them, the start may be after the end.
  const [start = '', end = ''] = [syncFormState.start || today, syncFormState.end || today].sort();
  const params = `${number && `Number: ${number}\n`}Date From: ${start}\nDate To: ${end}`;
  const jobsBefore = new Set(await readVisibleJobNumbers());
  await runWithProgress({
    mode: 'Receive',
    logDescription: params,
    async run(_throwIfCancelled, getLog) {
      await sync.syncGet({ number, start, end, receiveOnly: true, silent: true }); // only downloads
      const isRequested = (jobNumber: string) => jobNumber.toUpperCase() === number.toUpperCase();
      const isNew = (jobNumber: string) => !jobsBefore.has(jobNumber) || isRequested(jobNumber);
      syncListState.receivedJobs = new Set((await readVisibleJobNumbers()).filter(isNew));
      logSyncEvent('Run Sync', `${params}\n${getLog()}`);
    },
  });
}

/**
 * Lets the user choose which pending changes to send, such as those of all jobs, and sends them. If the sync page was
 * opened for one job, only the changes of this job can be sent. The group "AAJobs" has the jobs, and
 * "ZZRemoveFromDevice" the old jobs ("AA" and "ZZ" only sort the groups).
 */
async function chooseAndSend(): Promise<void> {
  const pending = await refreshSyncList();
  const pendingJobs = pending.filter(({ synctype: group }) => group === 'AAJobs');
  if (!(await confirmWarnings(pendingJobs))) return;
  const hasOldJobs = syncRows.rows.some(({ synctype: group }) => group === 'ZZRemoveFromDevice');
  if (!pending.length && !hasOldJobs) {
    const text = 'The sync list is empty. There is no need to sync back to Brantlow at this time.';
    return void message.alert(text, { title: 'Nothing to Sync' });
  }
  if (syncListState.job) {
    if (await showActionSheet(['Send Current Job'])) await sendJob({ synctype: 'AAJobs', key: syncListState.job });
    return;
  }
  const choice = await showActionSheet(Object.keys(sendChoices) as (keyof typeof sendChoices)[]);
  if (!choice || !(await checkConnection())) return;
  await sendChoices[choice]();
}

const commands: Command[] = [
  {
    text: 'Showing',
    caption: () => groupFilters.find(({ shownGroup }) => shownGroup === syncListState.groupFilter)?.label ?? '',
    run: chooseGroupFilter,
  },
  { text: 'Receive', icon: 'received', enabled: () => !syncListState.job, run: receiveClick },
  { text: 'Send', icon: 'sent', primary: true, run: chooseAndSend },
];

/** Returns the last day for "Receive". The office sets how many days ahead it is. */
function getLastDay(): string {
  const days = Number.parseInt(getSetting('SyncDateRange').record.cvalue, 10) || DEFAULT_DAYS;
  return dates.toIso(dates.daysFromNow(days - 1));
}

/** The sync page. It lists the pending changes, and has buttons to send them and to download jobs. */
export const syncForm = {
  commands,

  async show({ params, visit }: PageEvent): Promise<void> {
    const { job = '', jobSearch = '', allowAbandon } = params;
    Object.assign(syncListState, { job, groupFilter: undefined, receivedJobs: new Set() });
    Object.assign(syncFormState, {
      start: dates.toIso(),
      end: getLastDay(),
      number: jobSearch,
      allowAbandon: !!allowAbandon,
    });
    visit.onSyncEnd(refreshSyncList);
    await sync.collapseSyncList();
    await refreshSyncList();
  },

  hide(): void {
    syncListState.pending = [];
    syncRows.clear();
  },

  /** Opens or closes a row after a tap. If it is a job, the job becomes the current one. */
  async open(row: SyncListRow): Promise<void> {
    const { synctype: group, key } = row;
    syncRows.toggleSelected(row);
    // The letters "AA" and "ZZ" only sort the groups.
    const isJob = group === 'AAJobs' || group === 'ZZRemoveFromDevice';
    if (isJob) await setCurrentRemoval(key);
  },

  /** Signs the user out. Their pending changes stay on the device, and can be sent when they sign in again. */
  abandonSyncLogout: (): Promise<boolean> => openMenuTarget('logout()'),
};
