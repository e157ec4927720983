import { batch } from '@preact/signals-core';
import { database } from '#database/database';
import { current, setRemoval } from '#session/current';
import type { Run } from '../engine/run';
import type { Incoming } from './incoming';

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
  batch(() => {
    if (newJob && !isGone && current.removal === job) current.removal = newJob;
    if (newEntry && current.diary === entry) current.diary = newEntry;
    if (isGone && current.removal === job) setRemoval();
  });
}
