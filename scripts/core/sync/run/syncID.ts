import { device } from '#device/device';

let syncID = '';

/** A user action opens an id with its first request and closes it ("STOP") after the last. */
export async function newSyncID(stop?: 'STOP'): Promise<true> {
  if (stop) syncID = '';
  else syncID ||= device.randomId();
  return true;
}

export const currentSyncID = (): string => syncID;

/** For an action that could not be closed; one that has begun since keeps its own id. */
export const reopenSyncID = (id: string): void => {
  syncID ||= id;
};
