import { DataSource } from '#core/view/lists/dataSource';
import { removal } from '#records/jobs/removal';
import { getSetting } from '#session/codes';
import { createState } from '#session/current';
import { trackLatest } from '#values/trackLatest';
import { jobRow, readAllJobs, readOldJobs, readPendingChanges, type SyncListGroup, type SyncListRow } from './pending';
import { addSyncWarnings } from './warnings';

export const syncListState = createState({
  /** The one job that the screen is about, if it is about one. */
  job: '',
  typeFilter: undefined as SyncListGroup | undefined,
  /** What waits for the office, whatever the filter shows of it. */
  pending: [] as readonly SyncListRow[],
  /** Jobs that the last Receive has brought. */
  receivedJobs: new Set<string>() as ReadonlySet<string>,
});

export const syncRows = new DataSource<SyncListRow>({
  group: { by: 'synctype' },
  key: ({ synctype, key }) => `${synctype} ${key}`,
});

const startRefresh = trackLatest();

/** Reads the list anew, and answers what waits. */
export async function refreshSyncList(): Promise<readonly SyncListRow[]> {
  const isNewest = startRefresh();
  const jobs = await readAllJobs();
  const [pending, due] = await Promise.all([
    readPendingChanges(jobs, syncListState.job).then(addSyncWarnings),
    readOldJobs(jobs),
  ]);
  if (!isNewest()) return pending;
  const listed = new Set([...pending, ...due].map(({ key }) => key));
  const arrived = jobs.filter(({ rnumber }) => syncListState.receivedJobs.has(rnumber) && !listed.has(rnumber));
  const all = [...pending, ...arrived.map((job) => jobRow(job))];
  syncListState.pending = pending;
  syncRows.set([
    ...all.filter(({ synctype }) => !syncListState.typeFilter || synctype === syncListState.typeFilter),
    ...due,
  ]);
  return pending;
}

/** The numbers of the jobs that this user may see. */
export async function readVisibleJobNumbers(): Promise<string[]> {
  const read = getSetting('AllowDataSharing').value === 'No' ? removal.getByUser : removal.get;
  return (await read(removal.wrapper(), { fields: ['rnumber'] })).map(({ rnumber }) => rnumber);
}
