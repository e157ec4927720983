import { message } from '#core/view/dialogs/message';
import { isOffline } from '#core/view/dialogs/networkCheck';
import { addQuery } from '#core/view/pages/address';
import { navigate } from './navigate';

/** For a job that is out of date: without a network it has to do. Answers whether the user has gone to fetch it. */
export async function offerJobUpdate(number: string): Promise<boolean> {
  if (isOffline()) return false;
  const question = 'This job is out of date. Would you like to update it from Brantlow before continuing?';
  if (!(await message.askYesNo(question, { title: 'Update from Brantlow?' }))) return false;
  await navigate.toPage(addQuery('sync.html', { jobSearch: number }));
  return true;
}
