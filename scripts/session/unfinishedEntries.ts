import { storage } from '#device/storage';
import { userKey } from './current';

/**
 * What the user who works now has entered and not finished, by what it is about: it is there again after a call, an empty
 * battery or a system that ended the app.
 */
export function unfinishedEntries<T>(kind: string) {
  const key = `${kind} ${userKey()}`;
  const read = (): Record<string, T> => JSON.parse(storage.get(key) ?? '{}');
  /** The entries are kept until the app ends, also where the device has no room for them. */
  const write = (entries: Record<string, T>): void =>
    void storage.setSecret(key, JSON.stringify(entries)).catch(() => {});

  return {
    get: (name: string): T | undefined => read()[name],
    set: (name: string, entered: T): void => write({ ...read(), [name]: entered }),
    delete(name: string): void {
      const { [name]: finished, ...others } = read();
      if (finished) write(others);
    },
  };
}
