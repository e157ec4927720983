import { JobSummary } from '#core/summary/summary';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { Diary, Removal } from '#database/rows';
import { diary } from '#records/diary/diary';
import { isFineArt } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { createState, current } from '#session/current';
import { editCommand, editDiaryEntry } from '../entry/editEntry';
import { sectionsForDiaryEntry } from './sectionsForEntry';

const summary = new JobSummary();
const state = createState({
  entry: undefined as Diary | undefined,
  job: undefined as Removal | undefined,
  isLoaded: false,
});

/**
 * Reads the current diary entry with its job. The copy in the session is older, because it was made before the entry
 * was started.
 */
async function get(): Promise<void> {
  const visit = currentVisit();
  const { tableID, rpidnumber } = current.diary;
  const [[entry], [job]] = await visit.throwIfEnded(
    Promise.all([diary.getByTid(tableID), removal.getByRp(rpidnumber)]),
  );
  const isFineArtJob = !!job?.rtype && (await visit.throwIfEnded(isFineArt(job.rtype)));
  Object.assign(state, { entry, job, isLoaded: true });
  if (!entry) return summary.clear();
  const sections = sectionsForDiaryEntry(entry, isFineArtJob);
  await summary.load({ rp: entry.rpidnumber, entry, isFineArt: isFineArtJob }, sections);
}

async function edit(): Promise<void> {
  if (state.entry && (await editDiaryEntry(state.entry, { details: { text: 'Additional Notes' } }))) await get();
}

/** The page that a crew reads before they go to an appointment: the entry, its job, and lists such as the inventory. */
export const diarySummaryForm = {
  state,
  summary,
  commands: [editCommand(edit, () => !!state.entry)],

  show({ visit }: PageEvent): Promise<void> {
    visit.setWorkflow({ prev: 'back' });
    return visit.loadAndFollowSync(get);
  },

  hide(): void {
    Object.assign(state, { entry: undefined, job: undefined, isLoaded: false });
    summary.clear();
  },
};
