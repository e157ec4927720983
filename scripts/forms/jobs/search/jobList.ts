import { navigate } from '#core/navigation/navigate';
import { DataSource } from '#core/view/lists/dataSource';
import { currentVisit } from '#core/view/pages/visit';
import type { ConditionList } from '#database/database';
import type { Job } from '#database/rows';
import { clearOldCurrentEntry, setCurrentRemoval } from '#records/diary/currentJob';
import { clientName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import type { RemovalFilter } from '#records/jobs/removalTable';
import { getSetting } from '#session/codes';

const searchColumns = ['rnumber', 'rname', 'rbrch', 'rtype', 'rfsub', 'rtsub', 'rsminspection'] as const;
const visibleColumns = ['rtitle', 'rfirst', 'rlast', 'rstatus', 'rmeters', 'rlbs', 'rkgs', 'rsynctoken'] as const;
const fields = ['tableID', ...searchColumns, ...visibleColumns, 'rsminspectioniso', 'rsmtime'] as const;

export type ListedJob = Pick<Job, (typeof fields)[number]>;

export type JobCriteria = RemovalFilter | ConditionList<'Removal'>;

/**
 * The search box finds a customer by both forms of their name: "Hale/Ada", as the server stores it, and "Ada HALE", as
 * the list shows it.
 */
export const createJobList = () => new DataSource<ListedJob>({ search: [...searchColumns, clientName], pageSize: 20 });

export const readListedJobs = (criteria: JobCriteria): Promise<ListedJob[]> => removal.get(criteria, { fields });

/**
 * If the office has turned off the sharing of data between users, a search by date only finds the jobs on which the
 * user works in that time. Otherwise it finds all jobs with a survey in that time.
 */
export function findJobs(criteria: JobCriteria): Promise<ListedJob[]> {
  const isSearchByDate = 'start' in criteria && criteria.start;
  const isLimitedToUser = getSetting('AllowDataSharing').value === 'No' && isSearchByDate;
  return isLimitedToUser ? removal.getByUser(criteria, { fields }) : readListedJobs(criteria);
}

/** If the job can't be read, no page is opened, because it would show the previous job. */
export async function openJob({ rnumber }: ListedJob, page = 'menu.html?menu=Jobs'): Promise<void> {
  if (!(await currentVisit().throwIfEnded(setCurrentRemoval(rnumber)))) return;
  clearOldCurrentEntry();
  await navigate.toPage(page);
}
