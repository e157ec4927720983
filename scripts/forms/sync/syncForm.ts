import { openTarget } from '#core/navigation/menus/targets';
import { navigate } from '#core/navigation/navigate';
import { sync } from '#core/sync/sync';
import type { Command } from '#core/view/controls/commands';
import { choose } from '#core/view/dialogs/actionSheet';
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

const USUAL_DAYS = 3;

/** What Receive asks for, and what else the page shows. */
export const filters = createState({ start: '', end: '', number: '', allowAbandon: false });

const types: { text: string; label: string; type?: SyncListGroup }[] = [
  { text: 'Show All', label: 'All Types' },
  { text: 'Show Jobs Only', label: 'Jobs Only', type: 'AAJobs' },
  { text: 'Show Codes Only', label: 'Code Only', type: 'AACode' },
  { text: 'Show Resources Only', label: 'Resource Only', type: 'AARemcost' },
  { text: 'Show Daily Only', label: 'Daily Only', type: 'AADay' },
  { text: 'Show Files Only', label: 'Files Only', type: 'ZZFile' },
];

async function changeType(): Promise<void> {
  const chosen = await choose(types);
  if (!chosen) return;
  syncListState.typeFilter = chosen.type;
  await refreshSyncList();
}

async function isConnected(): Promise<boolean> {
  if (navigate.getConnection() !== 'none') return navigate.checkConnection();
  void message.alert('Please connect to the internet to sync.', { title: 'No Internet Connection' });
  return false;
}

async function receiveClick(): Promise<void> {
  if (!(await isConnected())) return;
  const number = filters.number.trim();
  // Who names only the first day may have the last one before it.
  const [start = '', end = ''] = [filters.start || dates.toIso(), filters.end || dates.toIso()].sort();
  const params = `${number && `Number: ${number}\n`}Date From: ${start}\nDate To: ${end}`;
  const known = new Set(await readVisibleJobNumbers());
  await runWithProgress({
    mode: 'Receive',
    params,
    async run(_goOn, log) {
      await sync.syncGet({ number, start, end, receiveOnly: true, silent: true });
      const isNew = (job: string) => !known.has(job) || job.toUpperCase() === number.toUpperCase();
      syncListState.receivedJobs = new Set((await readVisibleJobNumbers()).filter(isNew));
      logSyncEvent('Run Sync', `${params}\n${log()}`);
    },
  });
}

async function sendChoose(): Promise<void> {
  const pending = await refreshSyncList();
  if (!(await confirmWarnings(pending.filter(({ synctype }) => synctype === 'AAJobs')))) return;
  if (!pending.length && !syncRows.rows.some(({ synctype }) => synctype === 'ZZRemoveFromDevice')) {
    const text = 'The sync list is empty. There is no need to sync back to Brantlow at this time.';
    return void message.alert(text, { title: 'Nothing to Sync' });
  }
  if (syncListState.job) {
    if (await choose(['Send Current Job'])) await sendJob({ synctype: 'AAJobs', key: syncListState.job });
    return;
  }
  const choice = await choose(Object.keys(sendChoices) as (keyof typeof sendChoices)[]);
  if (!choice || !(await isConnected())) return;
  await sendChoices[choice]();
}

const commands: Command[] = [
  {
    text: 'Showing',
    caption: () => types.find(({ type }) => type === syncListState.typeFilter)?.label ?? '',
    run: changeType,
  },
  { text: 'Receive', icon: 'received', enabled: () => !syncListState.job, run: receiveClick },
  { text: 'Send', icon: 'sent', primary: true, run: sendChoose },
];

function lastDay(): string {
  const days = Number.parseInt(getSetting('SyncDateRange').record.cvalue, 10) || USUAL_DAYS;
  return dates.toIso(dates.daysFromNow(days - 1));
}

/** Is everything with the office? */
export const syncForm = {
  commands,

  async show({ params, visit }: PageEvent): Promise<void> {
    const { job = '', jobSearch = '', allowAbandon } = params;
    Object.assign(syncListState, { job, typeFilter: undefined, receivedJobs: new Set() });
    Object.assign(filters, { start: dates.toIso(), end: lastDay(), number: jobSearch, allowAbandon: !!allowAbandon });
    visit.onSyncEnd(refreshSyncList);
    await sync.collapseSyncList();
    await refreshSyncList();
  },

  hide(): void {
    syncListState.pending = [];
    syncRows.clear();
  },

  async open(row: SyncListRow): Promise<void> {
    syncRows.toggleSelected(row);
    if (['AAJobs', 'ZZRemoveFromDevice'].includes(row.synctype)) await setCurrentRemoval(row.key);
  },

  /** The changes stay in this user's data, and go when he is back. */
  abandonSyncLogout: (): Promise<boolean> => openTarget('logout()'),
};
