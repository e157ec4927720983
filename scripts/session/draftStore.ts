import { storage } from '#device/storage';
import { userKey } from './current';
import { updateNumbersInText } from './officeNumbers';

const kinds = ['unfinishedForms', 'unfinishedNotes', 'unfinishedMessages'] as const;

/**
 * What the user who works now has entered and not finished, by what it is about: it is there again after a call, an empty
 * battery or a system that ended the app. A name may hold the number of a job that was made here: it follows the job.
 */
export function createDraftStore<T>(kind: (typeof kinds)[number]) {
  const key = `${kind} ${userKey()}`;
  const read = (): Record<string, T> => JSON.parse(storage.get(key) ?? '{}');
  /** The entries are kept until the app ends, also where the device has no room for them. */
  const write = (entries: Record<string, T>): void =>
    void storage.setSecret(key, JSON.stringify(entries)).catch(() => {});

  return {
    get: (name: string): T | undefined => read()[updateNumbersInText(name)],
    set: (name: string, entered: T): void => write({ ...read(), [updateNumbersInText(name)]: entered }),
    delete(name: string): void {
      const { [updateNumbersInText(name)]: finished, ...others } = read();
      if (finished) write(others);
    },
    rename(): void {
      const entries = Object.entries(read());
      if (entries.length)
        write(Object.fromEntries(entries.map(([name, entered]) => [updateNumbersInText(name), entered])));
    },
  };
}

/** To be called when the office has given a number: after a restart, nobody knows the first one any more. */
export function renumberDrafts(): void {
  for (const kind of kinds) createDraftStore(kind).rename();
}
