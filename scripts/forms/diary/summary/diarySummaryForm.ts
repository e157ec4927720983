import { JobSummary } from '#core/summary/summary';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { DiaryEntry, Job } from '#database/rows';
import { diary } from '#records/diary/diary';
import { isFineArt } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { createState, current } from '#session/current';
import { editCommand, editDiaryEntry } from '../entry/editEntry';
import { sectionsForDiaryEntry } from './sectionsForEntry';

const summary = new JobSummary();
const state = createState({
  entry: undefined as DiaryEntry | undefined,
  job: undefined as Job | undefined,
  isLoaded: false,
});

/** The entry is read from the database, because `current.diary` is a copy from before the crew has started the work. */
async function loadEntryAndSummary(): Promise<void> {
  const visit = currentVisit();
  const { tableID: entryId, rpidnumber: jobNumber } = current.diary;
  const [[entry], [job]] = await visit.throwIfEnded(Promise.all([diary.getByTid(entryId), removal.getByRp(jobNumber)]));
  const isFineArtJob = !!job?.rtype && (await visit.throwIfEnded(isFineArt(job.rtype)));
  Object.assign(state, { entry, job, isLoaded: true });
  if (!entry) return summary.clear();
  const sections = sectionsForDiaryEntry(entry, isFineArtJob);
  await summary.load({ rp: entry.rpidnumber, entry, isFineArt: isFineArtJob }, sections);
}

async function edit(): Promise<void> {
  if (!state.entry) return;
  const isSaved = await editDiaryEntry(state.entry, { details: { text: 'Additional Notes' } });
  if (isSaved) await loadEntryAndSummary();
}

export const diarySummaryForm = {
  state,
  summary,
  commands: [editCommand(edit, () => !!state.entry)],

  show({ visit }: PageEvent): Promise<void> {
    visit.setWorkflow({ prev: 'back' });
    return visit.loadNowAndAfterSync(loadEntryAndSummary);
  },

  hide(): void {
    Object.assign(state, { entry: undefined, job: undefined, isLoaded: false });
    summary.clear();
  },
};
