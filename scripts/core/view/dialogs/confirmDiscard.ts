import { commitTyping } from '../controls/typing';
import { message } from './message';

const ASKED = { title: 'Not Saved', buttons: ['Discard', 'Keep editing'], danger: true };

/** Back is often a slip: it asks before entries are lost that are stored nowhere else. Who taps "Cancel" means it. */
export async function confirmDiscard(isEntered: () => boolean): Promise<boolean> {
  commitTyping();
  return !isEntered() || message.askYesNo('Discard what has been entered?', ASKED);
}
