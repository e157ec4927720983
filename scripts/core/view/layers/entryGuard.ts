import { commitTyping } from '../controls/typing';
import { message } from './message';

const ASKED = { title: 'Not Saved', buttons: ['Discard', 'Keep editing'], danger: true };

/**
 * For Back and Cancel of a window whose entries are stored nowhere else yet:
 *
 *     const guard = entryGuard(() => draft.text);
 *     { text: 'Cancel', run: async () => (await guard.mayClose()) && close() }
 */
export function entryGuard(entries: () => unknown, about?: () => string) {
  const read = () => JSON.stringify(entries());
  const before = read();
  const isTouched = (): boolean => {
    commitTyping();
    return read() !== before;
  };
  return {
    isTouched,
    mayClose: async () =>
      !isTouched() || message.agrees('Discard what has been entered?', { ...ASKED, about: about?.() }),
  };
}
