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

/** "form" stands for the jobs that the search form has found. */
type SearchKind = DateRangeName | 'all' | 'form';

interface JobSearch {
  kind: SearchKind;
  criteria: JobCriteria;
}

const jobs = createJobList();
const state = createState({ listedKind: undefined as SearchKind | undefined });

/** After "Refresh" has downloaded jobs, the search of this button is repeated. */
let lastTappedButton: SearchKind | 'sort' | undefined;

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

/** If the user has opened a dialog meanwhile, the search isn't repeated, because the search may open one, too. */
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

async function open(job: ListedJob): Promise<unknown> {
  const { rnumber: jobNumber, rsynctoken: lastUpdate } = job;
  jobs.select(job);
  const opensSyncPage = needsSync(lastUpdate) && (await offerJobUpdate(jobNumber));
  return opensSyncPage ? undefined : openJob(job);
}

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

export const jobsForm = {
  jobs,
  ranges,
  commands,
  open,
  syncReceive,

  async show({ params: { action }, visit, isReturn }: PageEvent): Promise<void> {
    // The office's menus open the page with `action=Add`, or with `action=clear` to leave the current job. If the user
    // comes back from the job that they have just added, don't open the form again.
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
