import { storage } from '#device/storage';
import { current } from '#session/current';
import type { MessageWrapper } from './wrapper';

const keyOf = () => `unfinishedMessages ${current.user.ccode}`;
const read = (): Record<string, MessageWrapper> => JSON.parse(storage.get(keyOf()) ?? '{}');

/** The entries are kept until the app ends, also where the device has no room for them. */
const write = (entries: Record<string, MessageWrapper>): void =>
  void storage.setSecret(keyOf(), JSON.stringify(entries)).catch(() => {});

/**
 * What a user had entered in a message when a menu, a call or an empty battery led him elsewhere, by what it is about.
 * The rest of it comes anew from where it is opened.
 */
export const unfinished = {
  /** A job may get its number, and its customer another address, before the message is finished. */
  nameOf: ({ action, type, table, tableId, ref, attachids, message }: MessageWrapper): string =>
    JSON.stringify(action === 'New' ? [type, table, tableId, ref, attachids ?? message] : [action, tableId]),

  get: (name = ''): MessageWrapper | undefined => read()[name],
  add: (name: string, entered: MessageWrapper): void =>
    write({ ...read(), [name]: { ...unfinished.get(name), ...entered } }),
  delete(name = ''): void {
    const { [name]: finished, ...others } = read();
    if (finished) write(others);
  },
};
