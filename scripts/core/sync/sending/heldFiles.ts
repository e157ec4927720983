import { withTimeout } from '#device/timing';

const LONGEST = 60_000;

let work: Promise<unknown> = Promise.resolve();

/**
 * Files wait until this is done: a paper must not reach the office without the signature that it is just getting. So
 * does the end of the session: what its user has begun is made of his data, and filed with them.
 */
export function holdFiles(until: Promise<unknown>): void {
  work = Promise.allSettled([work, until]);
}

/** Comes back when the files are as they are to be sent. */
export const waitForFiles = (): Promise<unknown> => withTimeout(LONGEST, work, undefined);
