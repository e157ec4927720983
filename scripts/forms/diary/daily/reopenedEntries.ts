import { storage } from '#device/storage';
import { currentUserKey } from '#session/current';

const storageKey = (): string => `reopened ${currentUserKey()}`;
const readIds = (): number[] => JSON.parse(storage.get(storageKey()) ?? '[]');

/**
 * The user has reopened these entries, so the app doesn't complete them automatically again, although all of their
 * tasks are finished.
 */
export const reopenedDiaryEntries = {
  has: (tableID: number): boolean => readIds().includes(tableID),

  setReopened(tableID: number, isReopened: boolean): void {
    if (reopenedDiaryEntries.has(tableID) === isReopened) return;
    const otherIds = readIds().filter((id) => id !== tableID);
    storage.set(storageKey(), JSON.stringify(isReopened ? [...otherIds, tableID] : otherIds));
  },
};
