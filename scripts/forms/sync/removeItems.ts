import { message } from '#core/view/dialogs/message';
import { database } from '#database/database';
import { setCurrentRemoval } from '#records/diary/currentJob';
import { removal } from '#records/jobs/removal';
import { current } from '#session/current';
import { translate } from '#session/language/translation';
import { dropChanges, readAllJobs, readOldJobs, type SyncListRow } from './pending';
import { refreshSyncList } from './syncList';

const isSure = (text: string, title: string, about: string): Promise<boolean> =>
  message.askYesNo(text, { title, buttons: ['Yes', 'Cancel'], danger: true, subject: about });

export async function removeSyncItem(row: SyncListRow): Promise<void> {
  const text = [
    'Are you sure you want to remove this item from the sync list? It will not delete any data from the device',
    'The office will never get these changes.',
  ];
  if (!(await isSure(text.map((line) => translate(line)).join('\n\n'), 'Remove Item From Sync List', row.title)))
    return;
  await dropChanges(row);
  await refreshSyncList();
}

/**
 * Takes old jobs off the device, and answers their titles. They are looked up anew: one may have got a change since it
 * was listed. What is nowhere else goes only when the user has named it.
 */
export async function removeOldJobs(only?: string): Promise<string[]> {
  const all = await readOldJobs(await readAllJobs());
  const due = all.filter(({ key, warning }) => (only ? key === only : !warning));
  if (!due.length) return [];
  await database.delm(removal.deleteJobs({ Removal: due.map(({ key }) => ({ rnumber: key })) }));
  if (due.some(({ key }) => key === current.removal.rnumber)) await setCurrentRemoval();
  current.jobCount = await database.recordCount('Removal');
  return due.map(({ title }) => title);
}

export async function removeRemoveFromDeviceItem({ key, title, warning = '' }: SyncListRow): Promise<void> {
  const text = 'Are you sure you want to remove this job from the device? This job is still available in Brantlow';
  const lines = [text, warning].filter(Boolean).map((line) => translate(line));
  if (!(await isSure(lines.join('\n\n'), 'Remove Job from Device', title))) return;
  await removeOldJobs(key);
  await refreshSyncList();
}

export async function keepRemoveFromDeviceItem({ tableID = 0 }: SyncListRow): Promise<void> {
  await database.updateLastUpdatedInRemovalTable(tableID);
  await refreshSyncList();
}
