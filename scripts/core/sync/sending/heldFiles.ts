import { withTimeout } from '#device/timing';

/** The longest time that files wait, in milliseconds. */
const LONGEST_WAIT = 60_000;

let unfinishedWork: Promise<unknown> = Promise.resolve();

/**
 * Holds back all files until the given work is finished. For example, a report must not be sent while its signature is
 * being added. The sign-out also waits, because the work needs the data of the user who has started it.
 */
export function holdBackFiles(work: Promise<unknown>): void {
  unfinishedWork = Promise.allSettled([unfinishedWork, work]);
}

/** Resolves when the files can be sent. */
export const waitForUnfinishedFiles = (): Promise<unknown> => withTimeout(LONGEST_WAIT, unfinishedWork, undefined);
