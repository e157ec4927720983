import { batch } from '@preact/signals-core';
import { database } from '#database/database';
import { current, setDiary, setRemoval } from '#session/current';
import { type AppEvents, events } from '#session/events';
import { translate } from '#session/language/translation';
import type { DiaryRow } from '#session/rows';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

const MOVED =
  'The office has moved the visit that you have open to another job:\n\n%1\n\nPlease open it again in the diary. What you enter now belongs to the job before.';

const movedToJob = ({ dddesc, rpidnumber }: DiaryRow, now: DiaryRow): AppEvents['notice'] => ({
  title: 'Moved to Another Job',
  text: MOVED,
  params: `${translate(dddesc)}: ${rpidnumber} → ${now.rpidnumber || '–'}`,
  isNews: true,
});

/**
 * The session's copies of the current job and diary entry follow what the office sent: a form that is filled from an
 * old copy would undo the office's changes. Whoever has moved on to another job meanwhile is left alone.
 */
export async function refreshCurrent({ db }: Run, { set, gone }: Incoming): Promise<void> {
  const { removal: job, diary: entry } = current;
  const isWithdrawn = !!job.tableID && !!gone.Removal?.some(({ tableID }) => Number(tableID) === job.tableID);
  const hasCome = (table: string, id: number) => set[table]?.some(({ tableID }) => tableID && Number(tableID) === id);
  if (!isWithdrawn && !hasCome('Removal', job.tableID) && !hasCome('Diary', entry.tableID)) return;
  const [[newJob], [newEntry]] = await database.many([
    { table: 'Removal', conditions: [{ name: 'tableID', op: 'key', val: job.tableID }], db },
    { table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry.tableID }], db },
  ]);
  // A change of the job itself brings it back to the office; anything else only waits there to be sent.
  const isGone = isWithdrawn && (!newJob || newJob.rsyncstatus === 'D');
  const isElsewhere = !!newJob && !!newEntry && newEntry.rpidnumber !== newJob.rnumber;
  const isMoved = isElsewhere && entry.rpidnumber === job.rnumber && current.diary === entry;
  batch(() => {
    if (newJob && !isGone && current.removal === job) current.removal = newJob;
    if (newEntry && current.diary === entry) current.diary = newEntry;
    if (isMoved) setDiary();
    if (isGone && current.removal === job) setRemoval();
  });
  if (isMoved) events.emit('notice', movedToJob(entry, newEntry));
}
