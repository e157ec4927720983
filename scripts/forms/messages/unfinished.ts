import { storage } from '#device/storage';
import { current } from '#session/current';
import type { Draft } from './draft';

const keyOf = () => `unfinishedMessages ${current.user.ccode}`;
const read = (): Record<string, Draft> => JSON.parse(storage.get(keyOf()) ?? '{}');

/** The text is kept until the app ends, also where the device has no room for it. */
const write = (drafts: Record<string, Draft>): void =>
  void storage.setSecret(keyOf(), JSON.stringify(drafts)).catch(() => {});

/** What a user was writing when a menu, a call or an empty battery led him elsewhere, by the message that he had opened. */
export const unfinished = {
  get: (name: string): Draft | undefined => read()[name],
  set: (name: string, draft: Draft): void => write({ ...read(), [name]: draft }),
  delete(name: string): void {
    const { [name]: finished, ...others } = read();
    if (finished) write(others);
  },
};
