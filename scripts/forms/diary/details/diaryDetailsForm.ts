import { navigate } from '#core/navigation/navigate';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { type DiaryPair, diary } from '#records/diary/diary';
import { createState, current } from '#session/current';
import { editCommand, editDiaryEntry } from '../entry/editEntry';

const state = createState({ shownEntry: undefined as DiaryPair | undefined, isLoaded: false });

async function loadEntry(): Promise<void> {
  const reading = diary.getRemovals([{ name: 'tableID', op: 'key', val: current.diary.tableID }]);
  [state.shownEntry] = await currentVisit().throwIfEnded(reading);
  state.isLoaded = true;
}

async function edit(): Promise<void> {
  if (!state.shownEntry) return;
  const isSaved = await editDiaryEntry(state.shownEntry.diary, { job: { groupClass: 'detailsHide' } });
  if (isSaved) await loadEntry();
}

export const diaryDetailsForm = {
  state,
  commands: [editCommand(edit, () => !!state.shownEntry)],

  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(loadEntry),

  /** Some entries, such as a note, only have to be read. So the entry is completed if its job has no open tasks. */
  async beforeHide(): Promise<void> {
    const entry = state.shownEntry?.diary;
    if (!entry || !diary.isInProgress(entry)) return;
    const { rpidnumber: jobNumber, tableID: entryId } = entry;
    const hasOpenTasks = jobNumber && (await navigate.hasOpenTasks('Jobs'));
    if (!hasOpenTasks) await diary.complete(entryId, 'Y');
  },

  hide(): void {
    Object.assign(state, { shownEntry: undefined, isLoaded: false });
  },
};
