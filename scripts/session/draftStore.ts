import { storage } from '#device/storage';
import { currentUserKey } from './current';
import { updateNumbersInText } from './serverNumbers';

const kinds = ['unfinishedForms', 'unfinishedNotes', 'unfinishedMessages'] as const;

/**
 * Returns the store for the current user's drafts: what they have entered and not saved yet. The drafts are still there
 * after the phone has ended the app, for example because its battery was empty.
 *
 * Each draft has a name that says what it belongs to. The name may contain the temporary number of a job. When the
 * office gives the job its own number, the draft is found by this one.
 */
export function createDraftStore<T>(kind: (typeof kinds)[number]) {
  const storageKey = `${kind} ${currentUserKey()}`;
  const readDrafts = (): Record<string, T> => JSON.parse(storage.get(storageKey) ?? '{}');
  // If the device has no room for the drafts, they are still available until the app ends.
  const storeDrafts = (drafts: Record<string, T>): void =>
    void storage.setSecret(storageKey, JSON.stringify(drafts)).catch(() => {});

  return {
    get: (name: string): T | undefined => readDrafts()[updateNumbersInText(name)],
    set: (name: string, draft: T): void => storeDrafts({ ...readDrafts(), [updateNumbersInText(name)]: draft }),
    delete(name: string): void {
      const { [updateNumbersInText(name)]: deletedDraft, ...otherDrafts } = readDrafts();
      if (deletedDraft) storeDrafts(otherDrafts);
    },
    /** Replaces temporary numbers in the names of all drafts. */
    rename(): void {
      const drafts = Object.entries(readDrafts());
      if (drafts.length)
        storeDrafts(Object.fromEntries(drafts.map(([name, draft]) => [updateNumbersInText(name), draft])));
    },
  };
}

/**
 * Replaces temporary numbers in the names of all drafts. To be called when the office has given a job its number,
 * because the temporary one is forgotten when the app ends.
 */
export function renumberDrafts(): void {
  for (const kind of kinds) createDraftStore(kind).rename();
}
