import { showReview } from '#core/review/showReview';
import { code } from '#records/codes/code';
import { isKey } from '#values/varcheck';
import { lines } from '../state/lines';
import { syncInventory } from './refresh';

/** The questions about a vehicle. Their answers name it by the office's key, which it gets at its first sync. */
export async function launchReview(id: number): Promise<void> {
  const riid = (await lines.read(id))?.riid;
  if (!isKey(riid)) return syncInventory('You must sync this job with Brantlow before running the checklist');
  const [type] = await code.get({ type: 'Rating Type', keyAction: 'Inventory' });
  if (type) await showReview({ type: type.ccode, title: type.cdesc, riid });
}
