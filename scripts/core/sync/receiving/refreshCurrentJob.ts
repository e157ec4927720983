import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { current, setDiary, setRemoval } from '#session/current';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';

/**
 * The session's copies of the current job and diary entry follow what the office sent: a form that is filled from an
 * old copy would undo the office's changes. Whoever has moved on to another job meanwhile is left alone.
 * An entry that the office has moved is another visit, and one that it has made anew has another key: what is done from now on
 * must not be booked on the old one unseen.
 */
export async function refreshCurrentJob({ db }: SyncRun, { rowsToStore, deletedRows }: IncomingRows): Promise<void> {
  const { removal: job, diary: entry } = current;
  const isWithdrawn = !!job.tableID && !!deletedRows.Removal?.some(({ tableID }) => Number(tableID) === job.tableID);
  const hasCome = (table: string, id: number) =>
    rowsToStore[table]?.some(({ tableID }) => tableID && Number(tableID) === id);
  const isDeleted = !!entry.tableID && !!deletedRows.Diary?.some(({ tableID }) => Number(tableID) === entry.tableID);
  if (!isWithdrawn && !isDeleted && !hasCome('Removal', job.tableID) && !hasCome('Diary', entry.tableID)) return;
  const [[newJob], [newEntry]] = await database.queryMany([
    { table: 'Removal', conditions: [{ name: 'tableID', op: 'key', val: job.tableID }], db },
    { table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry.tableID }], db },
  ]);
  // A change of the job itself brings it back to the office; anything else only waits there to be sent.
  const isGone = isWithdrawn && (!newJob || newJob.rsyncstatus === 'D');
  const isOtherJob = !!newJob && newEntry?.rpidnumber !== newJob.rnumber && entry.rpidnumber === job.rnumber;
  const isLost = isDeleted && !newEntry && current.diary === entry;
  const isMoved = !!newEntry && current.diary === entry && (isOtherJob || isOnOtherDay(entry, newEntry));
  batch(() => {
    if (newJob && !isGone && current.removal === job) current.removal = newJob;
    if (newEntry && current.diary === entry) current.diary = newEntry;
    if (isMoved || isLost) setDiary();
    if (isGone && current.removal === job) setRemoval();
  });
  if (isMoved) message.popup('The office has moved this visit.', 'long');
  else if (isLost && !isGone) message.popup('The office has deleted this visit.', 'long');
}
