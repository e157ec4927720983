import { navigate } from '#core/navigation/navigate';
import { offerJobUpdate } from '#core/navigation/offerUpdate';
import { askWeek, rangeCaption } from '#core/toolkit/search/ranges';
import { search as searches } from '#core/toolkit/search/search';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { openedModals } from '#core/view/dialogs/openedModals';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit, type Visit } from '#core/view/pages/visit';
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
import { askSearchConditions, askSortOrder } from './searchDialogs';

type Kind = DateRangeName | 'all' | 'form';

interface Search {
  kind: Kind;
  criteria: JobCriteria;
}

const jobs = createJobList();
const state = createState({ listed: undefined as Kind | undefined });

/** What Refresh fetches, and does again. */
let lastPressed: Kind | 'sort' | undefined;

function list(): Promise<void> {
  const { kind = 'all', criteria = [] } = searches.getSearch<Search>('searchForm') ?? {};
  state.listed = kind;
  // The box may hold the number of a new job, to which the office has given another.
  jobs.search(latestJobNumber(jobs.searchText));
  return jobs.load(findJobs(criteria));
}

function search(kind: Kind, criteria: JobCriteria): Promise<void> {
  searches.setSearch('searchForm', { kind, criteria } satisfies Search);
  return list();
}

async function press(button: Kind | 'sort' | undefined): Promise<void> {
  if (!button) return;
  lastPressed = button;
  if (button === 'all') return search(button, []);
  if (button === 'sort') {
    const sort = await askSortOrder();
    return sort && jobs.setOptions({ sort });
  }
  if (button !== 'form') return search(button, removal.wrapper(button));
  const conditions = await askSearchConditions();
  return conditions && search(conditions.length ? 'form' : 'all', conditions);
}

/** The end of the run reads the list again, as that of any other does. Who has opened a window meanwhile gets none over it. */
async function syncReceive(): Promise<void> {
  const visit = currentVisit();
  const { count } = openedModals;
  const { start, end } = isWeekName(lastPressed)
    ? dateRange(lastPressed)
    : dateRange(dates.workDay(), dates.workDay(1));
  const hasCome = await fetchJobs(start, end);
  if (hasCome && !visit.hasEnded && openedModals.count === count) await press(lastPressed);
}

async function open(job: ListedJob): Promise<unknown> {
  jobs.select(job);
  if (needsSync(job.rsynctoken) && (await offerJobUpdate(job.rnumber))) return;
  return openJob(job);
}

async function add(visit: Visit): Promise<void> {
  const number = await visit.throwIfEnded(addJob());
  if (!number) return navigate.leavePage();
  // A further job is a step of its own: its Cancel leads back to this one.
  navigate.replaceAddress('views/jobs.html');
  message.popup(translate('Job %1 Added.', number));
  jobs.search(number);
  await Promise.all([setCurrentRemoval(number), search('all', [])]);
}

const choice = (kind: Kind) => ({ pressed: () => state.listed === kind, run: () => press(kind) });

const ranges: Command[] = [
  { text: 'All', caption: 'Jobs', ...choice('all') },
  { text: 'Today', caption: () => rangeCaption('today'), ...choice('today') },
  { text: 'Tomorrow', caption: () => rangeCaption('tomorrow'), ...choice('tomorrow') },
  {
    text: 'Week',
    caption: () => rangeCaption(isWeekName(state.listed) ? state.listed : 'week'),
    pressed: () => isWeekName(state.listed),
    run: async () => press(await askWeek()),
  },
];

const commands: Command[] = [
  { text: 'Search', icon: 'search', ...choice('form') },
  { text: 'Sort', icon: 'sort', run: () => press('sort') },
  { text: 'Refresh', icon: 'refresh', run: syncReceive },
];

/** Finds a job among those on the device, or adds one, and makes it the current job. */
export const jobsForm = {
  jobs,
  ranges,
  commands,
  open,
  syncReceive,

  async show({ params: { action }, visit, isReturn }: PageEvent): Promise<void> {
    // Who comes back from the job that he has just added doesn't want another.
    const isAdding = action === 'Add' && !isReturn;
    if (isAdding || action === 'clear') void setCurrentRemoval();
    if (!isReturn) jobs.search('');
    visit.onSyncEnd(list);
    if (isAdding) void attempt('Add Job', () => add(visit));
    await list();
  },
  reset(): void {
    jobs.clear();
    jobs.setOptions({ sort: [] });
    state.listed = undefined;
    lastPressed = undefined;
  },
};
