import { navigate } from '#core/navigation/navigate';
import { addQuery } from '#core/view/pages/address';
import { code } from '#records/codes/code';
import { bb } from '#session/bb';
import { lines } from '../state/lines';
import { syncInventory } from './refresh';

declare module '#session/bb' {
  interface Notes {
    reviewReadOnly: string;
  }
}

/** The questions about a vehicle. Their answers name it by the office's key, which it gets at its first sync. */
export async function launchReview(id: number): Promise<void> {
  const riid = (await lines.read(id))?.riid;
  if (!riid || riid === '0') return syncInventory('You must sync this job with Brantlow before running the checklist');
  const [type] = await code.get({ type: 'Rating Type', keyAction: 'Inventory' });
  if (!type) return;
  bb.set('reviewType', type.ccode);
  bb.set('reviewReadOnly', 'yes');
  const query = { isJob: 'true', diary: String(bb.get('isDiary')), riid, submenu: type.ccode, settitle: type.cdesc };
  await navigate.toPage(addQuery('review.html', query));
}
