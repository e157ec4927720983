import { batch } from '@preact/signals-core';
import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { isOnOtherDay } from '#records/diary/movedEntries';
import { current, setDiary, setRemoval } from '#session/current';
import type { DiaryEntryRow, JobRow } from '#session/rows';
import type { SyncRun } from '../run/run';
import type { ReceivedRow } from '../wire/reply';
import type { IncomingRows } from './incoming';

/** Without an ID, no row is selected. */
const hasRow = (rows: readonly ReceivedRow[] = [], rowId: number): boolean =>
  !!rowId && rows.some(({ tableID }) => Number(tableID) === rowId);

interface JobAndEntry {
  job: JobRow;
  entry: DiaryEntryRow;
}

function isEntryMoved(before: JobAndEntry, after: Partial<JobAndEntry>): boolean {
  if (!after.entry) return false;
  const wasInJob = before.entry.rpidnumber === before.job.rnumber;
  const isInOtherJob = !!after.job && after.entry.rpidnumber !== after.job.rnumber;
  return (wasInJob && isInOtherJob) || isOnOtherDay(before.entry, after.entry);
}

/**
 * Replaces the job and the diary entry in `current` by the stored rows. Otherwise, a form that is filled from the old
 * copies would undo the received changes. An entry that the office has moved or deleted is deselected, so that the user
 * doesn't continue to work in it.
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
  // A deleted job may still be stored. With the status "D", it only waits until its pending changes are sent. With any
  // other status, the user has changed the job itself, so it is restored on the server.
  const isJobGone = isJobDeleted && (!storedJob || storedJob.rsyncstatus === 'D');
  const isEntryGone = isEntryDeleted && !storedEntry;
  const isMoved = isEntryMoved({ job, entry }, { job: storedJob, entry: storedEntry });
  const isEntryStillSelected = current.diary === entry;
  batch(() => {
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
