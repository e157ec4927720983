import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { current, setDiary, setRemoval } from '#session/current';
import type { DiaryEntryRow, JobRow } from '#session/rows';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';

/** Whether a list contains the row with this ID. Without an ID, no row is selected. */
const hasRow = (rows: readonly ReceivedRow[] = [], rowId: number): boolean =>
  !!rowId && rows.some(({ tableID }) => Number(tableID) === rowId);

interface JobAndEntry {
  job: JobRow;
  entry: DiaryEntryRow;
}

/** Whether the office has moved the current diary entry to another day, or from the current job to another one. */
function isEntryMoved(before: JobAndEntry, after: Partial<JobAndEntry>): boolean {
  if (!after.entry) return false;
  const wasInJob = before.entry.rpidnumber === before.job.rnumber;
  const isInOtherJob = !!after.job && after.entry.rpidnumber !== after.job.rnumber;
  return (wasInJob && isInOtherJob) || isOnOtherDay(before.entry, after.entry);
}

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
  const isJobDeleted = hasRow(deletedRows.Removal, job.tableID);
  const isEntryDeleted = hasRow(deletedRows.Diary, entry.tableID);
  const isAnyReceived = hasRow(rowsToStore.Removal, job.tableID) || hasRow(rowsToStore.Diary, entry.tableID);
  if (!isJobDeleted && !isEntryDeleted && !isAnyReceived) return;
  const [[storedJob], [storedEntry]] = await database.queryMany([
    { table: 'Removal', conditions: [{ name: 'tableID', op: 'key', val: job.tableID }], db },
    { table: 'Diary', conditions: [{ name: 'tableID', op: 'key', val: entry.tableID }], db },
  ]);
  // A deleted job may still be stored. With the status "D", the job only waits until its pending changes are sent. With
  // any other status, the user has changed the job itself, so the job is kept and restored on the server.
  const isJobGone = isJobDeleted && (!storedJob || storedJob.rsyncstatus === 'D');
  const isEntryGone = isEntryDeleted && !storedEntry;
  const isMoved = isEntryMoved({ job, entry }, { job: storedJob, entry: storedEntry });
  const isEntryStillSelected = current.diary === entry;
  batch(() => {
    // Without an argument, `setDiary` and `setRemoval` deselect the diary entry and the job.
    if (isEntryStillSelected) {
      if (isMoved || isEntryGone) setDiary();
      else if (storedEntry) current.diary = storedEntry;
    }
    if (current.removal === job) {
      if (isJobGone) setRemoval();
      else if (storedJob) current.removal = storedJob;
    }
  });
  if (!isEntryStillSelected) return;
  if (isMoved) message.popup('The office has moved this visit.', 'long');
  else if (isEntryGone && !isJobGone) message.popup('The office has deleted this visit.', 'long');
}
