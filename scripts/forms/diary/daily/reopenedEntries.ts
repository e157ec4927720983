import { storage } from '#device/storage';
import { userKey } from '#session/current';

const key = (): string => `reopened ${userKey()}`;
const read = (): number[] => JSON.parse(storage.get(key()) ?? '[]');

/** The entries that the user has reopened although all their tasks are done: no reading of the list completes them. */
export const reopenedEntries = {
  has: (tableID: number): boolean => read().includes(tableID),

  update(tableID: number, isReopened: boolean): void {
    if (reopenedEntries.has(tableID) === isReopened) return;
    const others = read().filter((id) => id !== tableID);
    storage.set(key(), JSON.stringify(isReopened ? [...others, tableID] : others));
  },
};
