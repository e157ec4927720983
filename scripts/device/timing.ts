export const pause = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Returns `lateResult` if the work takes too long. The work itself isn't stopped. */
export function withTimeout<T>(milliseconds: number, work: Promise<T>, lateResult: T): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<T>((resolve) => {
    timer = setTimeout(resolve, milliseconds, lateResult);
  });
  return Promise.race([work, timeout]).finally(() => clearTimeout(timer));
}

/** Interrupts long work, so that the screen can react to taps. */
export const yieldToScreen = (): Promise<void> => pause(0);

/** Between the batches, the screen can react to taps. */
export async function processInBatches<T>(
  list: readonly T[],
  size: number,
  processBatch: (batch: readonly T[]) => unknown,
): Promise<void> {
  for (let start = 0; start < list.length; start += size) {
    if (start) await yieldToScreen();
    await processBatch(list.slice(start, start + size));
  }
}
