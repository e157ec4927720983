import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { current, setDiary, setRemoval } from '#session/current';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';

/**
 * Updates the copies of the current job and diary entry that are in memory (`current`) after the office has sent them.
 * Otherwise, a form that is filled from an old copy would undo the office's changes. If the user has selected another
 * job in the meantime, nothing changes.
 *
 * If the office has moved the current diary entry to another job or day, or has deleted it, the entry is no longer
 * selected and the user is told. What they enter next must not be stored for the wrong visit.
 */
export async function refreshCurrentJob({ db }: SyncRun, { rowsToStore, deletedRows }: IncomingRows): Promise<void> {
  const { removal: job, diary: entry } = current;
  const isReceived = (table: string, id: number) =>
    rowsToStore[table]?.some(({ tableID }) => tableID && Number(tableID) === id);
  const isJobDeleted = !!job.tableID && !!deletedRows.Removal?.some(({ tableID }) => Number(tableID) === job.tableID);
  const isEntryDeleted =
    !!entry.tableID && !!deletedRows.Diary?.some(({ tableID }) => Number(tableID) === entry.tableID);
  const isAnyReceived = isReceived('Removal', job.tableID) || isReceived('Diary', entry.tableID);
  if (!isJobDeleted && !isEntryDeleted && !isAnyReceived) return;
  const [[newJob], [newEntry]] = await database.queryMany([
    { table: 'Removal', conditions: [{ name: 'tableID', op: 'key', val: job.tableID }], db },
    { table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry.tableID }], db },
  ]);
  // A deleted job may still be stored. With the status "D", it only waits until its pending changes are sent. Without
  // it, the user has changed the job itself, so that it is restored at the office.
  const isJobGone = isJobDeleted && (!newJob || newJob.rsyncstatus === 'D');
  const isInOtherJob = !!newJob && newEntry?.rpidnumber !== newJob.rnumber && entry.rpidnumber === job.rnumber;
  const isEntryGone = isEntryDeleted && !newEntry && current.diary === entry;
  const isEntryMoved = !!newEntry && current.diary === entry && (isInOtherJob || isOnOtherDay(entry, newEntry));
  batch(() => {
    if (newJob && !isJobGone && current.removal === job) current.removal = newJob;
    if (newEntry && current.diary === entry) current.diary = newEntry;
    if (isEntryMoved || isEntryGone) setDiary();
    if (isJobGone && current.removal === job) setRemoval();
  });
  if (isEntryMoved) message.popup('The office has moved this visit.', 'long');
  else if (isEntryGone && !isJobGone) message.popup('The office has deleted this visit.', 'long');
}
