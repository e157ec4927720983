/**
 * Returns a function that runs work one after the other, in the order of the calls. Use it for work that first reads
 * something and then changes it. An error doesn't stop the queue.
 */
export function createQueue() {
  let lastWork: Promise<unknown> = Promise.resolve();
  return <T>(work: () => Promise<T>): Promise<T> => {
    const result = lastWork.then(work);
    lastWork = result.catch(() => undefined);
    return result;
  };
}

/** Returns a function that runs the work only once at a time. Calls during a run get the result of that run. */
export function shareRunningCall<A extends unknown[], T>(
  work: (...parameters: A) => Promise<T>,
): (...parameters: A) => Promise<T> {
  let runningCall: Promise<T> | undefined;
  return (...parameters) => {
    runningCall ??= work(...parameters).finally(() => {
      runningCall = undefined;
    });
    return runningCall;
  };
}
