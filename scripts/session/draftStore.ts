import { storage } from '#device/storage';
import { currentUserKey } from './current';
import { updateNumbersInText } from './serverNumbers';

const draftKinds = ['unfinishedForms', 'unfinishedNotes', 'unfinishedMessages'] as const;

/**
 * The drafts of the current user survive if the phone ends the app, for example because its battery is empty.
 *
 * The name of a draft says to what it belongs. It may contain the temporary number of a new job. When the server gives
 * the job its final number, the name changes with it.
 */
export function createDraftStore<T>(kind: (typeof draftKinds)[number]) {
  const storageKey = `${kind} ${currentUserKey()}`;
  const readDrafts = (): Record<string, T> => JSON.parse(storage.get(storageKey) ?? '{}');
  // Ignore errors. If the device is full, the drafts are still in memory until the app ends.
  const storeDrafts = (drafts: Record<string, T>): void =>
    void storage.setSecret(storageKey, JSON.stringify(drafts)).catch(() => {});

  return {
    get: (name: string): T | undefined => readDrafts()[updateNumbersInText(name)],
    set: (name: string, draft: T): void => storeDrafts({ ...readDrafts(), [updateNumbersInText(name)]: draft }),
    delete(name: string): void {
      const { [updateNumbersInText(name)]: deletedDraft, ...otherDrafts } = readDrafts();
      if (deletedDraft) storeDrafts(otherDrafts);
    },
    updateJobNumbers(): void {
      const drafts = Object.entries(readDrafts());
      if (drafts.length)
        storeDrafts(Object.fromEntries(drafts.map(([name, draft]) => [updateNumbersInText(name), draft])));
    },
  };
}

/** Call this when a job gets its final number. After a restart, the app doesn't know the temporary one any more. */
export function renumberDrafts(): void {
  for (const kind of draftKinds) createDraftStore(kind).updateJobNumbers();
}
