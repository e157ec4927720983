import { navigate } from '#core/navigation/navigate';
import { DataSource } from '#core/view/lists/dataSource';
import { currentVisit } from '#core/view/pages/visit';
import type { ConditionList } from '#database/database';
import type { Removal } from '#database/rows';
import { clearOldCurrentEntry, setCurrentRemoval } from '#records/diary/currentJob';
import { clientName } from '#records/jobs/jobValues';
import { removal } from '#records/jobs/removal';
import type { RemovalFilter } from '#records/jobs/removalTable';
import { getSetting } from '#session/codes';

const searched = ['rnumber', 'rname', 'rbrch', 'rtype', 'rfsub', 'rtsub', 'rsminspection'] as const;
const shown = ['rtitle', 'rfirst', 'rlast', 'rstatus', 'rmeters', 'rlbs', 'rkgs', 'rsynctoken'] as const;
const fields = ['tableID', ...searched, ...shown, 'rsminspectioniso', 'rsmtime'] as const;

/** A job as far as a list shows, searches and sorts it. */
export type ListedJob = Pick<Removal, (typeof fields)[number]>;

export type JobCriteria = RemovalFilter | ConditionList<'Removal'>;

/** The office files "Hale, Ada"; the row shows "Ada HALE", and somebody may type either. */
export const createJobList = () => new DataSource<ListedJob>({ search: [...searched, clientName], pageSize: 20 });

export const readListedJobs = (criteria: JobCriteria): Promise<ListedJob[]> => removal.get(criteria, { fields });

/** Where the crew's jobs are not shared, a day or a week lists the user's own visits in place of all surveys. */
export function findJobs(criteria: JobCriteria): Promise<ListedJob[]> {
  const isOwnOnly = getSetting('AllowDataSharing').value === 'No' && 'start' in criteria && criteria.start;
  return isOwnOnly ? removal.getByUser(criteria, { fields }) : readListedJobs(criteria);
}

/** A job that can't be read opens nothing: the page would show the job before it. */
export async function openJob({ rnumber }: ListedJob, page = 'menu.html?menu=Jobs'): Promise<void> {
  if (!(await currentVisit().throwIfEnded(setCurrentRemoval(rnumber)))) return;
  clearOldCurrentEntry();
  await navigate.toPage(page);
}
