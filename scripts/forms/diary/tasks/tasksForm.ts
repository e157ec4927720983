import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import type { SortKey } from '#core/view/lists/sorting';
import type { PageEvent } from '#core/view/pages/page';
import type { DiaryEntry } from '#database/rows';
import { setCurrentEntryAndJob } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { createState } from '#session/current';
import { addDiaryEntry } from '../entry/addEntry';
import { diaryEntryFields } from '../entry/entryFields';

const createTimeOrder = (descending: boolean): SortKey<DiaryEntry>[] => [
  { by: 'dddateiso', descending },
  { by: 'ddtime', descending },
];

const tasks = new DataSource<DiaryEntry>({ sort: createTimeOrder(false) });
const state = createState({ newestFirst: false });

const loadTasks = () => tasks.load(diary.waitForPendingStatusChanges().then(() => diary.get({ isTask: 'Y' })));

function reverse(): void {
  state.newestFirst = !state.newestFirst;
  tasks.setOptions({ sort: createTimeOrder(state.newestFirst) });
}

async function add(): Promise<void> {
  const { dateField, assignmentFields, completedField, commentsField, detailsField } = diaryEntryFields;
  const times = [
    { text: 'Time', value: 'ddtime', type: 'time', desc: 'Time of task' },
    { text: 'Hours', value: 'ddhours', convert: 'hours', desc: 'Estimated Duration of task' },
  ] as const;
  const fields = [dateField, ...times, ...assignmentFields, completedField, commentsField, detailsField];
  const wasAdded = await addDiaryEntry(fields, { ddistask: 'Y' });
  if (wasAdded) await loadTasks();
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: add },
  { text: 'Sort', icon: () => (state.newestFirst ? 'sortDown' : 'sortUp'), allowsDoubleTap: true, run: reverse },
];

/** Here, a task is a diary entry that is marked as one. The page lists those of all people and days. */
export const tasksForm = {
  tasks,
  commands,

  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(loadTasks),
  hide: () => tasks.clear(),

  async open(task: DiaryEntry): Promise<void> {
    if (await setCurrentEntryAndJob(task)) await navigate.toPage('diaryDetails.html');
  },
};
