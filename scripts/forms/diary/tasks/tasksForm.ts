import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { DataSource } from '#core/view/lists/dataSource';
import type { SortKey } from '#core/view/lists/order';
import type { PageEvent } from '#core/view/pages/page';
import type { Diary } from '#database/rows';
import { makeCurrent } from '#records/diary/currentJob';
import { diary } from '#records/diary/diary';
import { drawable } from '#session/current';
import { addEntry } from '../entry/addEntry';
import { entryFields } from '../entry/entryFields';

const inTime = (descending: boolean): SortKey<Diary>[] => [
  { by: 'dddateiso', descending },
  { by: 'ddtime', descending },
];

const tasks = new DataSource<Diary>({ sort: inTime(false) });
const state = drawable({ newestFirst: false });

const load = () => tasks.load(diary.statusesStored().then(() => diary.get({ isTask: 'Y' })));

function reverse(): void {
  state.newestFirst = !state.newestFirst;
  tasks.arrange({ sort: inTime(state.newestFirst) });
}

async function add(): Promise<void> {
  const { date, people, completed, comments, details } = entryFields;
  const times = [
    { text: 'Time', value: 'ddtime', type: 'time', desc: 'Time of task' },
    { text: 'Hours', value: 'ddhours', convert: 'hours', desc: 'Estimated Duration of task' },
  ] as const;
  if (await addEntry([date, ...times, ...people, completed, comments, details], { ddistask: 'Y' })) await load();
}

const commands: Command[] = [
  { text: 'Add', icon: 'plus', primary: true, run: add },
  { text: 'Sort', icon: () => (state.newestFirst ? 'sortDown' : 'sortUp'), repeats: true, run: reverse },
];

/** The entries that are marked as tasks: everybody's, of every day. */
export const tasksForm = {
  tasks,
  commands,

  show: ({ visit }: PageEvent): Promise<void> => visit.followSync(load),
  hide: () => tasks.clear(),

  async open(task: Diary): Promise<void> {
    if (await makeCurrent(task)) await navigate.toPage('diaryDetails.html');
  },
};
