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
  /** The page only shows the changes of this job. An empty text stands for all jobs. */
  job: '',
  groupFilter: undefined as SyncListGroup | undefined,
  /** All pending changes, also those that the filter hides. */
  pending: [] as readonly SyncListRow[],
  /** What the user has received with the last tap on "Receive". */
  receivedJobs: new Set<string>() as ReadonlySet<string>,
});

export const syncRows = new DataSource<SyncListRow>({
  group: { by: 'synctype' },
  key: ({ synctype, key }) => `${synctype} ${key}`,
});

const startRefresh = trackLatestCall();

export async function refreshSyncList(): Promise<readonly SyncListRow[]> {
  const isLatestRefresh = startRefresh();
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
  const filteredRows = rows.filter(({ synctype: group }) => !groupFilter || group === groupFilter);
  syncRows.set([...filteredRows, ...oldJobs]);
  return pending;
}

export async function readVisibleJobNumbers(): Promise<string[]> {
  const readJobs = getSetting('AllowDataSharing').value === 'No' ? removal.getByUser : removal.get;
  const jobs = await readJobs(removal.wrapper(), { fields: ['rnumber'] });
  return jobs.map(({ rnumber: jobNumber }) => jobNumber);
}
