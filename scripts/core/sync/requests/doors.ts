import { newSyncID } from '../engine/action';
import { type Answer, newAnswer } from '../engine/answer';
import type { Mode } from '../engine/run';
import type { SyncRequest } from '../wire/request';
import { ask } from './ask';
import { sendFileRow, sendRows } from './manual';

/*
 * The exchange under its older names, for whoever calls by them: a request is marked first, and what it left is read
 * after it. The app itself uses `ask`, whose answer is its own.
 */

const isDone = ({ outcome }: Answer): boolean => outcome === 'done';

let mark: Mode | undefined;
let last = newAnswer();

async function get(request: SyncRequest): Promise<boolean> {
  const mode = mark;
  mark = undefined;
  last = newAnswer();
  last = await ask(request, mode);
  return isDone(last);
}

export const doors = {
  get,

  setManualSync(manual: boolean, jobSync = false, stop?: 'STOP'): Promise<true> {
    mark = manual ? (jobSync ? 'withChanges' : 'alone') : undefined;
    return newSyncID(stop);
  },

  sendManual: async (...args: Parameters<typeof sendRows>): Promise<boolean> => isDone(await sendRows(...args)),
  sendRemovalFile: async (_silent: boolean, ...args: Parameters<typeof sendFileRow>): Promise<boolean> =>
    isDone(await sendFileRow(...args)),

  getSyncData: () => (isDone(last) ? { result: true, updates: last.updates } : undefined),
  getErrorMessage: () => last.reason,
  getVRepeatSync: () => last.isCut,
  getRecordsSynced: () => last.sent,
};
