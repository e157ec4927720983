import { noticeEditsOfDeletedJob } from '#core/toolkit/editor/deletedMeanwhile';
import type { Removal } from '#database/rows';
import { reloadCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { event } from '#records/messages/event';
import { mergeTextLines } from '#values/text/lines';

type Notes = Partial<Pick<Removal, 'rsmspecial' | 'rsmcomments' | 'rsmspecialappend' | 'rsmcommentsappend'>>;

const headings = { rsmspecial: 'Crew Notes Changed', rsmcomments: 'Internal  Notes Changed' };

/** What was overwritten, and by what. Nothing is lost by appending, so that is not told. */
const changeText = (stored: Notes, written: Notes): string =>
  (['rsmspecial', 'rsmcomments'] as const)
    .filter((column) => written[column] !== undefined && written[column] !== stored[column])
    .map((column) => [headings[column], 'From:', stored[column], 'To:', written[column]].join('\n'))
    .join('');

type Opened = Pick<Removal, 'tableID' | 'rnumber'> & Notes;

/**
 * Writes these notes of a job and no others, and logs what they replaced. What a colleague has added while the notes were
 * open stays in them. Of a job that is gone, the user reads them once more.
 */
export async function saveNotes({ tableID, rnumber, ...opened }: Opened, typed: Notes): Promise<void> {
  if (!Object.keys(typed).length) return;
  const [stored] = await removal.getByTid(tableID);
  if (!stored) return noticeEditsOfDeletedJob(rnumber, Object.values(typed));
  const joined = (column: keyof Notes) =>
    mergeTextLines(opened[column] ?? stored[column], typed[column]!, stored[column]);
  const columns = Object.keys(typed) as (keyof Notes)[];
  const notes: Notes = Object.fromEntries(columns.map((column) => [column, joined(column)]));
  await removal.save({ tableID, ...notes });
  const changes = changeText(stored, notes);
  if (changes) {
    const brief = `Notes Changed for Job ${stored.rnumber}`;
    const record = { level: '1', brief, number: stored.rnumber, details: `${brief}\n\n${changes}` } as const;
    await event.add({ ...event.wrapper(), ...record, _bypass: true }).catch(event.err);
  }
  await reloadCurrentRemoval().catch(removal.err);
}
