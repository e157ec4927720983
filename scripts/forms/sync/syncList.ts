import { DataSource } from '#core/view/lists/dataSource';
import { removal } from '#records/jobs/removal';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { trackLatestCall } from '#values/trackLatest';
import {
  createJobRow,
  readAllJobs,
  readOldJobs,
  readPendingChanges,
  type SyncListGroup,
  type SyncListRow,
} from './pending';
import { addSyncWarnings } from './warnings';

export const syncListState = createState({
  /** The number of the job if the page only shows the changes of one. Otherwise, an empty text. */
  job: '',
  /** If set, the page only lists the pending changes of this group. */
  groupFilter: undefined as SyncListGroup | undefined,
  /** All pending changes, also those that the filter hides. */
  pending: [] as readonly SyncListRow[],
  /** The jobs that the device has received when the user last tapped "Receive". */
  receivedJobs: new Set<string>() as ReadonlySet<string>,
});

/** The rows that the page lists. */
export const syncRows = new DataSource<SyncListRow>({
  group: { by: 'synctype' },
  key: ({ synctype, key }) => `${synctype} ${key}`,
});

const startRefresh = trackLatestCall();

/**
 * Updates the list of the sync page: the pending changes, the jobs that were just received, and the old jobs that can
 * be removed from the device. Returns the rows with pending changes, including those that the filter of the page hides.
 */
export async function refreshSyncList(): Promise<readonly SyncListRow[]> {
  const isLatestRefresh = startRefresh(); // a function that returns false once a newer refresh has started
  const jobs = await readAllJobs();
  const [pending, oldJobs] = await Promise.all([
    readPendingChanges(jobs, syncListState.job).then(addSyncWarnings),
    readOldJobs(jobs),
  ]);
  if (!isLatestRefresh()) return pending;
  const listedKeys = new Set([...pending, ...oldJobs].map(({ key }) => key));
  const receivedJobs = jobs.filter(
    ({ rnumber: jobNumber }) => syncListState.receivedJobs.has(jobNumber) && !listedKeys.has(jobNumber),
  );
  const rows = [...pending, ...receivedJobs.map((job) => createJobRow(job))];
  syncListState.pending = pending;
  const { groupFilter } = syncListState;
  // `synctype` is the group in which the page lists a row.
  const filteredRows = rows.filter(({ synctype: group }) => !groupFilter || group === groupFilter);
  syncRows.set([...filteredRows, ...oldJobs]);
  return pending;
}

/** Returns the numbers of the jobs that the user may see: all on the device, or only their own. */
export async function readVisibleJobNumbers(): Promise<string[]> {
  const readJobs = getSetting('AllowDataSharing').value === 'No' ? removal.getByUser : removal.get;
  const jobs = await readJobs(removal.wrapper(), { fields: ['rnumber'] });
  return jobs.map(({ rnumber: jobNumber }) => jobNumber);
}
