import { commitTyping } from '../controls/typing';
import { message } from './message';

const OPTIONS = { title: 'Not Saved', buttons: ['Discard', 'Keep editing'], danger: true };

/**
 * For the back button, which is often pressed by mistake. A "Cancel" button doesn't ask, because users tap it on
 * purpose. Returns whether the form may close.
 */
export async function confirmDiscard(hasEntries: () => boolean): Promise<boolean> {
  commitTyping();
  return !hasEntries() || message.askYesNo('Discard what has been entered?', OPTIONS);
}
