import { DataSource } from '#core/view/lists/dataSource';
import { removal } from '#records/jobs/removal';
import { getSetting } from '#session/codes';
import { drawable } from '#session/current';
import { newest } from '#values/newest';
import { jobRow, readDue, readJobs, readPending, type SyncListRow, type SyncType } from './pending';
import { checkSyncWarnings } from './warnings';

export const state = drawable({
  /** The one job that the screen is about, if it is about one. */
  job: '',
  shown: undefined as SyncType | undefined,
  /** What waits for the office, whatever the filter shows of it. */
  pending: [] as readonly SyncListRow[],
  /** Jobs that the last Receive has brought. */
  arrived: new Set<string>() as ReadonlySet<string>,
});

export const rows = new DataSource<SyncListRow>({
  group: { by: 'synctype' },
  key: ({ synctype, key }) => `${synctype} ${key}`,
});

const startRefresh = newest();

/** Reads the list anew, and answers what waits. */
export async function refresh(): Promise<readonly SyncListRow[]> {
  const isNewest = startRefresh();
  const jobs = await readJobs();
  const [pending, due] = await Promise.all([readPending(jobs, state.job).then(checkSyncWarnings), readDue(jobs)]);
  if (!isNewest()) return pending;
  const listed = new Set([...pending, ...due].map(({ key }) => key));
  const arrived = jobs.filter(({ rnumber }) => state.arrived.has(rnumber) && !listed.has(rnumber));
  const all = [...pending, ...arrived.map((job) => jobRow(job))];
  state.pending = pending;
  rows.set([...all.filter(({ synctype }) => !state.shown || synctype === state.shown), ...due]);
  return pending;
}

/** The numbers of the jobs that this user may see. */
export async function ownJobs(): Promise<string[]> {
  const read = getSetting('AllowDataSharing').value === 'No' ? removal.getByUser : removal.get;
  return (await read(removal.wrapper(), { fields: ['rnumber'] })).map(({ rnumber }) => rnumber);
}
