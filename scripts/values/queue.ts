/**
 * Creates a queue for asynchronous work: returns a function that runs each piece of work after the previous one has
 * ended. Use it for work that first reads data and then changes it. An error doesn't stop the queue.
 */
export function createQueue() {
  let lastWork: Promise<unknown> = Promise.resolve();
  return <T>(work: () => Promise<T>): Promise<T> => {
    const result = lastWork.then(work);
    lastWork = result.catch(() => undefined);
    return result;
  };
}

/**
 * Wraps asynchronous work so that it never runs twice at the same time. A call while the work is running returns the
 * result of the running call, even if its parameters are different.
 */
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
