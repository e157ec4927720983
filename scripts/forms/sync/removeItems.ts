import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { readAllJobs, readOldJobs, removeChanges, type SyncListRow } from './pending';
import { refreshSyncList } from './syncList';

const confirmRowRemoval = (text: string, title: string, subject: string): Promise<boolean> =>
  message.askYesNo(text, { title, buttons: ['Yes', 'Cancel'], danger: true, subject });

export async function removeSyncItem(row: SyncListRow): Promise<void> {
  const lines = [
    'Are you sure you want to remove this item from the sync list? It will not delete any data from the device',
    'The office will never get these changes.',
  ];
  const text = lines.map((line) => translate(line)).join('\n\n');
  if (!(await confirmRowRemoval(text, 'Remove Item From Sync List', row.title))) return;
  await removeChanges(row);
  await refreshSyncList();
}

/**
 * Reads the old jobs again, because a listed job may have new changes in the meantime. A job whose signatures are only
 * on this device is only removed if `onlyJob` names it. Returns the titles of the removed jobs.
 */
export async function removeOldJobs(onlyJob?: string): Promise<string[]> {
  const oldJobs = await readOldJobs(await readAllJobs());
  const jobsToRemove = oldJobs.filter(({ key: jobNumber, warning }) => (onlyJob ? jobNumber === onlyJob : !warning));
  if (!jobsToRemove.length) return [];
  const removedNumbers = jobsToRemove.map(({ key: jobNumber }) => jobNumber);
  await database.delm(removal.deleteJobs({ Removal: removedNumbers.map((rnumber) => ({ rnumber })) }));
  if (removedNumbers.includes(current.removal.rnumber)) await setCurrentRemoval();
  current.jobCount = await database.recordCount('Removal');
  return jobsToRemove.map(({ title }) => title);
}

export async function removeRemoveFromDeviceItem({ key, title, warning = '' }: SyncListRow): Promise<void> {
  const text = 'Are you sure you want to remove this job from the device? This job is still available in Brantlow';
  const lines = [text, warning].filter(Boolean).map((line) => translate(line));
  if (!(await confirmRowRemoval(lines.join('\n\n'), 'Remove Job from Device', title))) return;
  await removeOldJobs(key);
  await refreshSyncList();
}

/** Sets the time of the last change to now, so that the job doesn't count as old any more. */
export async function keepRemoveFromDeviceItem({ tableID = 0 }: SyncListRow): Promise<void> {
  await database.updateLastUpdatedInRemovalTable(tableID);
  await refreshSyncList();
}
