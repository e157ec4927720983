import { withTimeout } from '#device/timing';

const MAX_DELAY = 60_000;

let unfinishedWork: Promise<unknown> = Promise.resolve();

/**
 * The upload of pending files waits for this work. For example, a report must not be sent while a signature is being
 * added to it. Signing out waits as well, because the work needs the data of the signed-in user.
 */
export function holdBackFiles(work: Promise<unknown>): void {
  unfinishedWork = Promise.allSettled([unfinishedWork, work]);
}

/** Resolves after a minute at the latest. */
export const waitForUnfinishedFiles = (): Promise<unknown> => withTimeout(MAX_DELAY, unfinishedWork, undefined);
