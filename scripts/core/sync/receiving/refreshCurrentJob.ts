import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { current, setDiary, setRemoval } from '#session/current';
import type { SyncRun } from '../run/run';
import type { IncomingRows } from './incoming';

/**
 * Updates the copies of the current job and diary entry that are in memory (`current`) after the server has sent newer
 * versions. Otherwise, a form that is filled from an old copy would undo these changes. If the user has selected
 * another job in the meantime, nothing changes.
 *
 * If the office has moved the current diary entry to another job or day, or has deleted it, the entry is deselected and
 * the user is told. Otherwise, what they enter next would be stored for the wrong visit.
 */
export async function refreshCurrentJob({ db }: SyncRun, { rowsToStore, deletedRows }: IncomingRows): Promise<void> {
  const { removal: job, diary: entry } = current;
  const isReceived = (table: string, id: number) =>
    rowsToStore[table]?.some(({ tableID }) => tableID && Number(tableID) === id);
  const isDeleted = (table: string, id: number) =>
    !!id && !!deletedRows[table]?.some(({ tableID }) => Number(tableID) === id);
  const isJobDeleted = isDeleted('Removal', job.tableID);
  const isEntryDeleted = isDeleted('Diary', entry.tableID);
  const isAnyReceived = isReceived('Removal', job.tableID) || isReceived('Diary', entry.tableID);
  if (!isJobDeleted && !isEntryDeleted && !isAnyReceived) return;
  const [[newJob], [newEntry]] = await database.queryMany([
    { table: 'Removal', conditions: [{ name: 'tableID', op: 'key', val: job.tableID }], db },
    { table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry.tableID }], db },
  ]);
  const isJobStillSelected = current.removal === job;
  const isEntryStillSelected = current.diary === entry;
  // A deleted job may still be stored. With the status "D", it only waits until its pending changes are sent. With any
  // other status, the user has changed the job itself, so it is kept and restored on the server.
  const isJobGone = isJobDeleted && (!newJob || newJob.rsyncstatus === 'D');
  const isEntryGone = isEntryStillSelected && isEntryDeleted && !newEntry;
  const isInOtherJob = !!newJob && newEntry?.rpidnumber !== newJob.rnumber && entry.rpidnumber === job.rnumber;
  const isEntryMoved = isEntryStillSelected && !!newEntry && (isInOtherJob || isOnOtherDay(entry, newEntry));
  batch(() => {
    if (newJob && !isJobGone && isJobStillSelected) current.removal = newJob;
    if (newEntry && isEntryStillSelected) current.diary = newEntry;
    // Without an argument, these functions deselect the diary entry and the job.
    if (isEntryMoved || isEntryGone) setDiary();
    if (isJobGone && isJobStillSelected) setRemoval();
  });
  if (isEntryMoved) message.popup('The office has moved this visit.', 'long');
  else if (isEntryGone && !isJobGone) message.popup('The office has deleted this visit.', 'long');
}
