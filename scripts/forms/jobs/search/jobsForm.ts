import { navigate } from '#core/navigation/navigate';
import { offerJobUpdate } from '#core/navigation/offerUpdate';
import { chooseWeekName, formatDateRange } from '#core/toolkit/search/ranges';
import { search as searches } from '#core/toolkit/search/search';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { openedModals } from '#core/view/dialogs/openedModals';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit, type PageVisit } from '#core/view/pages/visit';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { type DateRangeName, dateRange, isWeekName } from '#records/base/dateRange';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { needsSync } from '#session/access/login';
import { createState } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import { addJob } from '../add/addJob';
import { fetchJobs } from './fetchJobs';
import { createJobList, findJobs, type JobCriteria, type ListedJob, openJob } from './jobList';
import { chooseSortOrder, openSearchForm } from './searchDialogs';

/** What the page lists: all jobs, those of a day or a week, or those that the search form has found. */
type SearchKind = DateRangeName | 'all' | 'form';

interface JobSearch {
  kind: SearchKind;
  criteria: JobCriteria;
}

const jobs = createJobList();
const state = createState({ listedKind: undefined as SearchKind | undefined });

/** The button that the user has tapped last. After "Refresh" has downloaded jobs, its search is repeated. */
let lastTappedButton: SearchKind | 'sort' | undefined;

/** Repeats the last search, and shows the jobs that it finds. */
function loadJobs(): Promise<void> {
  const { kind = 'all', criteria = [] } = searches.getSearch<JobSearch>('searchForm') ?? {};
  state.listedKind = kind;
  // The search box may contain the temporary number of a new job, which the server has replaced by another one.
  jobs.search(latestJobNumber(jobs.searchText));
  return jobs.load(findJobs(criteria));
}

function searchJobs(kind: SearchKind, criteria: JobCriteria): Promise<void> {
  searches.setSearch('searchForm', { kind, criteria } satisfies JobSearch);
  return loadJobs();
}

/**
 * Handles a tap on a button of the page "Job Search": lists all jobs or those of a day or week, sorts the list, or
 * opens the search form ("form").
 */
async function handleButtonTap(button: SearchKind | 'sort' | undefined): Promise<void> {
  if (!button) return;
  lastTappedButton = button;
  if (button === 'all') return searchJobs(button, []);
  if (button === 'sort') {
    const sort = await chooseSortOrder();
    return sort && jobs.setOptions({ sort });
  }
  const isDateRange = button !== 'form';
  if (isDateRange) return searchJobs(button, removal.wrapper(button)); // the filter for these days
  const conditions = await openSearchForm();
  return conditions && searchJobs(conditions.length ? 'form' : 'all', conditions);
}

/**
 * Downloads the jobs of the listed week, or otherwise those of today and tomorrow. Then the last button that the user
 * has tapped is handled again, to update the list. This is skipped if the user has left the page or opened a dialog,
 * because the button may open a dialog itself.
 */
async function syncReceive(): Promise<void> {
  const visit = currentVisit();
  const { count: openedBefore } = openedModals;
  const { start, end } = isWeekName(lastTappedButton)
    ? dateRange(lastTappedButton)
    : dateRange(dates.workDay(), dates.workDay(1));
  const isFetched = await fetchJobs(start, end);
  const hasOpenedDialog = openedModals.count !== openedBefore;
  if (isFetched && !visit.hasEnded && !hasOpenedDialog) await handleButtonTap(lastTappedButton);
}

/** Makes a job the current job, and opens its menu. If the job was last updated long ago, offers an update first. */
async function open(job: ListedJob): Promise<unknown> {
  const { rnumber: jobNumber, rsynctoken: lastUpdate } = job;
  jobs.select(job);
  const opensSyncPage = needsSync(lastUpdate) && (await offerJobUpdate(jobNumber));
  return opensSyncPage ? undefined : openJob(job);
}

/** Opens the form for a new job. Afterwards, the list only shows this job. If the user cancels, leaves the page. */
async function addAndListJob(visit: PageVisit): Promise<void> {
  const number = await visit.throwIfEnded(addJob());
  if (!number) return navigate.leavePage();
  // Remove "Add" from the address. If the user then adds another job and cancels, they come back to this list.
  navigate.replaceAddress('views/jobs.html');
  message.popup(translate('Job %1 Added.', number));
  jobs.search(number);
  await Promise.all([setCurrentRemoval(number), searchJobs('all', [])]);
}

const createSearchCommand = (kind: SearchKind) => ({
  pressed: () => state.listedKind === kind,
  run: () => handleButtonTap(kind),
});

const ranges: Command[] = [
  { text: 'All', caption: 'Jobs', ...createSearchCommand('all') },
  { text: 'Today', caption: () => formatDateRange('today'), ...createSearchCommand('today') },
  { text: 'Tomorrow', caption: () => formatDateRange('tomorrow'), ...createSearchCommand('tomorrow') },
  {
    text: 'Week',
    caption: () => formatDateRange(isWeekName(state.listedKind) ? state.listedKind : 'week'),
    pressed: () => isWeekName(state.listedKind),
    run: async () => handleButtonTap(await chooseWeekName()),
  },
];

const commands: Command[] = [
  { text: 'Search', icon: 'search', ...createSearchCommand('form') },
  { text: 'Sort', icon: 'sort', run: () => handleButtonTap('sort') },
  { text: 'Refresh', icon: 'refresh', run: syncReceive },
];

/**
 * The page "Job Search", where the user finds or adds a job and makes it the current job. With the action "Add", the
 * page opens the form for a new job.
 */
export const jobsForm = {
  jobs,
  ranges,
  commands,
  open,
  syncReceive,

  async show({ params: { action }, visit, isReturn }: PageEvent): Promise<void> {
    // If the user comes back from the job that they have just added, don't open the form again.
    const isAdding = action === 'Add' && !isReturn;
    if (isAdding || action === 'clear') void setCurrentRemoval();
    if (!isReturn) jobs.search('');
    visit.onSyncEnd(loadJobs);
    if (isAdding) void attempt('Add Job', () => addAndListJob(visit));
    await loadJobs();
  },
  reset(): void {
    jobs.clear();
    jobs.setOptions({ sort: [] });
    state.listedKind = undefined;
    lastTappedButton = undefined;
  },
};
