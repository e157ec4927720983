import { commitTyping } from '../controls/typing';
import { message } from './message';

const OPTIONS = { title: 'Not Saved', buttons: ['Discard', 'Keep editing'], danger: true };

/**
 * Asks before the back button discards what the user has entered, because the button is often pressed by mistake.
 * Returns whether the form may close. A "Cancel" button doesn't ask, because users tap it on purpose.
 */
export async function confirmDiscard(hasEntries: () => boolean): Promise<boolean> {
  commitTyping();
  return !hasEntries() || message.askYesNo('Discard what has been entered?', OPTIONS);
}
