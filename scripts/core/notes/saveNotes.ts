import { reportEditsOfDeletedJob } from '#core/toolkit/editor/deletedMeanwhile';
import type { Job } from '#database/rows';
import { reloadCurrentJob } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { mergeTextLines } from '#values/text/lines';

/** The notes for the crew, the internal notes, and what the crew has added to each of them. */
type Notes = Partial<Pick<Job, 'rsmspecial' | 'rsmcomments' | 'rsmspecialappend' | 'rsmcommentsappend'>>;

const headings = { rsmspecial: 'Crew Notes Changed', rsmcomments: 'Internal  Notes Changed' };

/** Additions aren't logged, because they replace nothing. */
const describeChanges = (oldNotes: Notes, newNotes: Notes): string =>
  (['rsmspecial', 'rsmcomments'] as const)
    .filter((column) => newNotes[column] !== undefined && newNotes[column] !== oldNotes[column])
    .map((column) => [headings[column], 'From:', oldNotes[column], 'To:', newNotes[column]].join('\n'))
    .join('');

type JobAtOpening = Pick<Job, 'tableID' | 'rnumber'> & Notes;

/** If a colleague has changed the same notes since the form was opened, both texts are merged line by line. */
export async function saveNotes(
  { tableID, rnumber: jobNumber, ...notesAtOpening }: JobAtOpening,
  enteredNotes: Notes,
): Promise<void> {
  if (!Object.keys(enteredNotes).length) return;
  const [storedJob] = await removal.getByTid(tableID);
  if (!storedJob) return reportEditsOfDeletedJob(jobNumber, Object.values(enteredNotes));
  const mergeColumn = (column: keyof Notes) => {
    const base = notesAtOpening[column] ?? storedJob[column];
    return mergeTextLines(base, enteredNotes[column]!, storedJob[column]);
  };
  const changedColumns = Object.keys(enteredNotes) as (keyof Notes)[];
  const newNotes: Notes = Object.fromEntries(changedColumns.map((column) => [column, mergeColumn(column)]));
  await removal.save({ tableID, ...newNotes });
  const changes = describeChanges(storedJob, newNotes);
  if (changes) {
    const brief = `Notes Changed for Job ${storedJob.rnumber}`;
    const record = { level: '1', brief, number: storedJob.rnumber, details: `${brief}\n\n${changes}` } as const;
    // With `_bypass`, the log entry stays on this device.
    await event.add({ ...event.wrapper(), ...record, _bypass: true }).catch(event.err);
  }
  await reloadCurrentJob().catch(removal.err);
}
