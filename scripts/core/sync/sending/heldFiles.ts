import { withTimeout } from '#device/timing';

/** The longest time for which files are held back, in milliseconds. */
const MAX_DELAY = 60_000;

let unfinishedWork: Promise<unknown> = Promise.resolve();

/**
 * Holds back the upload of all files until the given work is finished. For example, a report must not be sent while a
 * signature is being added to it. Signing out waits as well, because the work needs the data of the signed-in user.
 */
export function holdBackFiles(work: Promise<unknown>): void {
  unfinishedWork = Promise.allSettled([unfinishedWork, work]);
}

/** Resolves when no work holds back the files any longer, or after a minute. */
export const waitForUnfinishedFiles = (): Promise<unknown> => withTimeout(MAX_DELAY, unfinishedWork, undefined);
