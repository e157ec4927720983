import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { addQuery } from '#core/view/pages/address';
import { navigate } from './navigate';

/** Opens the sync page if the user agrees. Returns false if they continue with the old data. */
export async function offerJobUpdate(jobNumber: string): Promise<boolean> {
  if (isOffline()) return false;
  const question = 'This job is out of date. Would you like to update it from Brantlow before continuing?';
  if (!(await message.askYesNo(question, { title: 'Update from Brantlow?' }))) return false;
  await navigate.toPage(addQuery('sync.html', { jobSearch: jobNumber }));
  return true;
}
