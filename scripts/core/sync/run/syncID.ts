import { device } from '#device/device';

/*
 * An action of the user, such as sending a whole job, may take several requests. They all carry the same ID, so that
 * the server knows that they belong together.
 */

let syncID = '';

/** Starts an action, unless one is running. "STOP" ends the action after its last request. */
export async function newSyncID(stop?: 'STOP'): Promise<true> {
  if (stop) syncID = '';
  else syncID ||= device.randomId();
  return true;
}

export const currentSyncID = (): string => syncID;

/**
 * Call this if the server couldn't be told that the action has ended. If the user has started another action in the
 * meantime, the new one keeps its own ID.
 */
export const reopenSyncID = (id: string): void => {
  syncID ||= id;
};
