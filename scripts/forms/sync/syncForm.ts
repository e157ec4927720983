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

/** The dates and the number are for "Receive". `allowAbandon` shows a button to log out. */
export const syncFormState = createState({ start: '', end: '', number: '', allowAbandon: false });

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

async function checkConnection(): Promise<boolean> {
  if (navigate.getConnection() !== 'none') return navigate.checkConnection();
  void message.alert('Please connect to the internet to sync.', { title: 'No Internet Connection' });
  return false;
}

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
      await sync.syncGet({ number, start, end, receiveOnly: true, silent: true });
      const isRequested = (jobNumber: string) => jobNumber.toUpperCase() === number.toUpperCase();
      const isNew = (jobNumber: string) => !jobsBefore.has(jobNumber) || isRequested(jobNumber);
      syncListState.receivedJobs = new Set((await readVisibleJobNumbers()).filter(isNew));
      logSyncEvent('Run Sync', `${params}\n${getLog()}`);
    },
  });
}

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

function getLastDay(): string {
  const days = Number.parseInt(getSetting('SyncDateRange').record.cvalue, 10) || DEFAULT_DAYS;
  return dates.toIso(dates.daysFromNow(days - 1));
}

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
    await sync.collapseSyncList(); // removes outdated and repeated changes
    await refreshSyncList();
  },

  hide(): void {
    syncListState.pending = [];
    syncRows.clear();
  },

  async open(row: SyncListRow): Promise<void> {
    const { synctype: group, key } = row;
    syncRows.toggleSelected(row);
    const isJob = group === 'AAJobs' || group === 'ZZRemoveFromDevice';
    if (isJob) await setCurrentRemoval(key);
  },

  /** Abandons nothing: the pending changes stay on the device, and can be sent when the user signs in again. */
  abandonSyncLogout: (): Promise<boolean> => openMenuTarget('logout()'),
};
