import { navigate } from '#core/navigation/navigate';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import { type DiaryPair, diary } from '#records/diary/diary';
import { createState, current } from '#session/current';
import { editCommand, editDiaryEntry } from '../entry/editEntry';

const state = createState({ shownEntry: undefined as DiaryPair | undefined, isLoaded: false });

async function get(): Promise<void> {
  const reading = diary.getRemovals([{ name: 'tableID', op: 'key', val: current.diary.tableID }]);
  [state.shownEntry] = await currentVisit().throwIfEnded(reading);
  state.isLoaded = true;
}

async function edit(): Promise<void> {
  if (state.shownEntry && (await editDiaryEntry(state.shownEntry.diary, { job: { groupClass: 'detailsHide' } })))
    await get();
}

/** The page with the details of the current diary entry and its job. */
export const diaryDetailsForm = {
  state,
  commands: [editCommand(edit, () => !!state.shownEntry)],

  show: ({ visit }: PageEvent): Promise<void> => visit.loadAndFollowSync(get),

  /**
   * Completes the entry when the user leaves the page, because reading it may be all that there is to do. This only
   * happens if they have started it, and if its job has no open tasks.
   */
  async beforeHide(): Promise<void> {
    const entry = state.shownEntry?.diary;
    if (!entry || !diary.isInProgress(entry) || (entry.rpidnumber && (await navigate.hasOpenTasks('Jobs')))) return;
    await diary.complete(entry.tableID, 'Y');
  },

  hide(): void {
    Object.assign(state, { shownEntry: undefined, isLoaded: false });
  },
};
