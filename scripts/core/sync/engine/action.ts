import { device } from '#device/device';
import type { RunFlags } from './run';

const blank = { manual: false, jobSync: true };

/** What the screen has said of the request that it is about to make. */
let next = blank;
let syncID = '';

/** A user action opens an id with its first request and closes it ("STOP") after the last. */
export async function newSyncID(stop?: 'STOP'): Promise<true> {
  if (stop) syncID = '';
  else syncID ||= device.randomId();
  return true;
}

export const openSyncID = (): string => syncID;

/** For an action that could not be closed; one that has begun since keeps its own id. */
export const reopenSyncID = (id: string): void => {
  syncID ||= id;
};

/** Marks the next request as the user's own. It sends the changes that wait only when `jobSync` is true. */
export function setManualSync(manual: boolean, jobSync = false, stop?: 'STOP'): Promise<true> {
  next = { manual, jobSync };
  return newSyncID(stop);
}

/** Each mark counts for one request. */
export function takeFlags(): RunFlags {
  const flags = { ...next, syncID, isAwaited: true };
  next = blank;
  return flags;
}
