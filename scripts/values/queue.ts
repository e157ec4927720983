/**
 * Each piece of work begins when the previous one has ended, even if that has failed. Use this for work that first
 * reads data and then changes it.
 */
export function createQueue() {
  let lastWork: Promise<unknown> = Promise.resolve();
  return <T>(work: () => Promise<T>): Promise<T> => {
    const result = lastWork.then(work);
    lastWork = result.catch(() => undefined);
    return result;
  };
}

/** A call while the work is running returns the result of the running call, even if its parameters are different. */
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
